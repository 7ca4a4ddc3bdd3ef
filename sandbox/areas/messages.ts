// Codes by text message. One code serves every purpose; the newest counts.
import { isSmsCodeValid, ok, refuse, sendSmsCode, requireSignIn } from '../core'
import type { RouteTable, Handler } from '../core'
import { isPhone, wrongCodeRefusal } from '../account'

const send: Handler = ({ query }) => {
  if (!isPhone(query.phoneNum)) return refuse('请输入正确的手机号')
  sendSmsCode(query.phoneNum)
  return ok()
}

const check: Handler = ({ query }) => (isSmsCodeValid(query.phoneNum, query.validCode) ? ok('验证成功') : wrongCodeRefusal())

export default {
  'POST user-center/api/login/sendByVis': send,
  'POST user-center/api/login/valid': check,
  // Somebody who forgot the password has no session.
  'POST user-center/api/sms/valid': check,
  ...requireSignIn({
    'POST user-center/api/sms/send': send,
    'POST user-base/api/customer/sendByVis': send,
  }),
} satisfies RouteTable
