// The permissions that the app requests, each with its purpose in the user's words. iOS shows the purpose in its permission dialog; on
// Android the app shows it itself (PermissionToast).
export const permissions = [
  {
    purpose: '用于拍摄身份证、银行卡和证明材料，以及人脸识别',
    android: ['CAMERA'],
    ios: ['NSCameraUsageDescription'],
  },
  {
    purpose: '用于从相册中选择身份证、银行卡和证明材料的照片',
    android: ['READ_EXTERNAL_STORAGE'],
    ios: ['NSPhotoLibraryUsageDescription', 'NSPhotoLibraryAddUsageDescription'],
  },
  {
    purpose: '用于显示离您最近的库点和粮价，并帮您填写联系地址',
    android: ['ACCESS_COARSE_LOCATION', 'ACCESS_FINE_LOCATION'],
    ios: ['NSLocationWhenInUseUsageDescription', 'NSLocationAlwaysAndWhenInUseUsageDescription'],
  },
  {
    purpose: '用于视频认证和联系客服时说话',
    android: ['RECORD_AUDIO', 'MODIFY_AUDIO_SETTINGS'],
    ios: ['NSMicrophoneUsageDescription'],
  },
  {
    purpose: '用于给客服和服务顾问打电话',
    android: ['CALL_PHONE'],
    ios: [],
  },
  {
    purpose: '用于安装Tillmora的新版本',
    android: ['REQUEST_INSTALL_PACKAGES'],
    ios: [],
  },
]
