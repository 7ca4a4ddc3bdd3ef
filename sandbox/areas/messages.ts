// Codes by text message. One code serves every purpose; the newest counts.
import { checkCode, ok, refuse, sendCode, signedIn } from '../core'
import type { Area, Handler } from '../core'
import { isPhone, wrongCode } from '../account'

const send: Handler = ({ query }) => {
  if (!isPhone(query.phoneNum)) return refuse('请输入正确的手机号')
  sendCode(query.phoneNum)
  return ok()
}

const check: Handler = ({ query }) => (checkCode(query.phoneNum, query.validCode) ? ok('验证成功') : wrongCode())

export default {
  'POST user-center/api/login/sendByVis': send,
  'POST user-center/api/login/valid': check,
  // Somebody who forgot the password has no session.
  'POST user-center/api/sms/valid': check,
  ...signedIn({
    'POST user-center/api/sms/send': send,
    'POST user-base/api/customer/sendByVis': send,
  }),
} satisfies Area
