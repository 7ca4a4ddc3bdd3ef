// Verification codes by SMS. Every page accepts the newest code that was sent to a phone number, and no earlier code.
import { isSmsCodeValid, ok, refuse, sendSmsCode, requireSignIn } from '../core'
import type { RouteTable, Handler } from '../core'
import { isPhone, refuseWrongCode } from '../account'

const sendCode: Handler = ({ query }) => {
  if (!isPhone(query.phoneNum)) return refuse('请输入正确的手机号')
  sendSmsCode(query.phoneNum)
  return ok()
}

const checkCode: Handler = ({ query }) => (isSmsCodeValid(query.phoneNum, query.validCode) ? ok('验证成功') : refuseWrongCode())

export default {
  'POST user-center/api/login/sendByVis': sendCode,
  'POST user-center/api/login/valid': checkCode,
  // Users who forgot their password send this request without a session.
  'POST user-center/api/sms/valid': checkCode,
  ...requireSignIn({
    'POST user-center/api/sms/send': sendCode,
    'POST user-base/api/customer/sendByVis': sendCode,
  }),
} satisfies RouteTable
