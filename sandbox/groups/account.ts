/*
 * Handles registration, login, logout and changes to a person's own account, and provides test
 * controls for them. `publicHandlers` work without a login, while the default handlers receive the
 * session and person of the caller. Registration and password recovery follow a chain: a picture
 * code allows an SMS code to be requested, and `checkSms` uses that up for one purpose. Each
 * successful login goes through `login`, and `asAccount` turns its session into the answer. Codes
 * are kept per world, apart from the persons and sessions.
 */
import type { AccountInfo, HeartbeatResponse, LoginResponse, PersonRecord, UnitRecord } from '../../src/http/groups/org'
import { signatureOf } from '../chat/socket'
import { drawCode } from '../captcha'
import { perWorld, refuse, type Handlers, type HandlersFor, type Controls, type PublicCall, type Session, type World } from '../core'
import { addPerson, nextHeartbeat, login, people, personNamed } from '../people'
import type { Person } from '../records'
import { decrypt } from '../secrets'

/** The code in every SMS of the sandbox. */
const smsCode = '8888'
const minute = 60_000

const codes = perWorld(() => ({
  pictures: new Map<string, string>(),
  /** Phone and purpose → time until which the code is valid. */
  sms: new Map<string, number>(),
}))

/** An SMS code is valid once, for five minutes, and only for the purpose for which it was requested. */
export function checkSms(world: World, phone: string, purpose: number, code: string): void {
  const { sms } = codes(world)
  // The purpose is a string in the request and a number in the callers here, but both give the
  // same text in the key, such as `/2` for registration.
  const smsKey = `${phone}/${purpose}`
  // A code that was never requested counts as expired at time 0. The entry is deleted after a
  // successful check, so a mistyped code can be entered again.
  if (code !== smsCode || (sms.get(smsKey) ?? 0) < Date.now()) refuse('短信验证码错误或已过期')
  sms.delete(smsKey)
}

/**
 * Closed accounts are skipped, so their phone number can be registered again.
 */
const findByPhone = (world: World, phone: string) => people(world).persons.find((person) => person.phone === phone && !person.closed)

export const asPerson = ({ id, identityId, name, phone, logo, authState, idNumber, sex }: Person): PersonRecord => ({
  id,
  identityId,
  name,
  phone,
  logoResource: logo,
  authState: { key: authState, name: { '0': '已实名', '-1': '审核中', '1': '未实名' }[authState] },
  uniqueCode: idNumber,
  licenseType: { key: 'IDCard', name: '身份证' },
  sex: { key: sex, name: sex ? '女' : '男' },
})

const asAccount = ({ id, token, person }: Session): AccountInfo => ({
  accountId: person.accountId,
  accountName: person.name,
  attributes: {
    JWT: token,
    JSESSIONID: id,
    phone: person.phone,
    name: person.name,
    mainIdentityId: person.identityId,
    mainIdentity: { orgPerson: asPerson(person) },
  },
})

/** The enterprises of a person, with department and post in each. */
export function unitsOf(world: World, person: Person): UnitRecord[] {
  const { units, memberships, departments, posts } = people(world)
  // `mainIdentityId` is the id of the membership here, whereas in `asAccount` it is the identity
  // of the person.
  return memberships
    .filter((membership) => membership.person === person.id)
    .map((membership) => {
      // Each membership must point to an existing unit. A missing department or post is tolerated
      // and shown as an empty name.
      const { id, uniqueCode, name, disabled } = units.find((unit) => unit.id === membership.unit)!
      return {
        id,
        uniqueCode,
        name,
        disabled,
        mainDepName: departments.find((it) => it.id === membership.department)?.name ?? '',
        mainPostName: posts.find((it) => it.id === membership.post)?.name ?? '',
        mainIdentityId: membership.id,
        mainIdentityName: person.name,
      }
    })
}

const admit = (world: World, person: Person): LoginResponse => ({
  accountInfoVo: asAccount(login(world, person)),
  myUnitList: unitsOf(world, person),
  sigVo: signatureOf(world, person),
})

function checkPassword(password: string): string {
  // The range from `!` to `~` covers the printable ASCII characters without the space, so `abc
  // 123` is refused despite its length of 7.
  return /^[!-~]{6,16}$/.test(password) ? password : refuse('密码须为6-16位，且不包含中文')
}

function signUp(world: World, fields: Record<string, string>, password: string): Person {
  const [phone, code] = [decrypt(fields.phone), decrypt(fields.vcode)]
  if (!/^1\d{10}$/.test(phone)) refuse('手机号格式错误')
  // The code is used up here, before the check for an existing account, so a refused registration
  // needs a new one.
  checkSms(world, phone, 2, code)
  if (findByPhone(world, phone)) refuse('该手机号已注册')
  // Without a name, the phone number serves as the name.
  return addPerson(world, { phone, name: fields.name ? decrypt(fields.name) : phone, password })
}

export const publicHandlers = {
  'GET /aggregation/mobile_auth': ({ world, fields }) => {
    const [phone, credentials] = [decrypt(fields.principal), decrypt(fields.credentials)]
    const person = findByPhone(world, phone)
    // The same field holds an SMS code for type 2 and a password otherwise. With a password, an
    // unknown phone gives the same message as a wrong password.
    if (fields.authtype === '2') checkSms(world, phone, 1, credentials)
    else if (person?.password !== credentials) refuse('账号或密码错误')
    return admit(world, person ?? refuse('手机号未注册'))
  },
  'POST /auth': ({ world, fields }) => {
    const session = people(world).sessions.find(({ token }) => token === fields.principal)
    return asAccount(session ?? refuse('登录已过期，请重新登录'))
  },
  'GET /invalid': ({ world, cookies }) => {
    const { sessions } = people(world)
    const at = sessions.findIndex(({ token }) => token === cookies.JWT)
    // The check is needed because `splice(-1, 1)` would end the newest login. An unknown token is
    // simply ignored.
    if (at >= 0) sessions.splice(at, 1)
  },
  'GET /rootorg/orgidentities/person_check/{0}': ({ world, path: [phone] }) => !!findByPhone(world, phone!),
  'GET /vcodes/create_code': ({ world }) => {
    // This id links the picture to the later SMS request; it isn't a login session.
    const sessionId = crypto.randomUUID()
    // Padding keeps leading zeros: 42 becomes `0042`.
    const code = String(Math.floor(Math.random() * 10_000)).padStart(4, '0')
    codes(world).pictures.set(sessionId, code)
    return { base64: drawCode(code).toString('base64'), sessionId }
  },
  'POST /vcodes': ({ world, fields: { phone = '', type, pcode, sessionId = '' } }) => {
    const { pictures, sms } = codes(world)
    const expectedCode = pictures.get(sessionId)
    // Testing for a missing code first matters: with an unknown id and no `pcode`, both sides
    // would be undefined and count as equal.
    if (!expectedCode || expectedCode !== pcode) refuse('图片验证码错误')
    // A solved picture can't be used for a second SMS, even if the phone number turns out to be
    // malformed in the next step.
    pictures.delete(sessionId)
    if (!/^1\d{10}$/.test(phone)) refuse('手机号格式错误')
    // A new request for the same phone and purpose replaces the old time and so starts the five
    // minutes again.
    sms.set(`${phone}/${type}`, Date.now() + 5 * minute)
    return { phone }
  },
  'POST /bcenterorg/orgidentities/fastregister': ({ world, fields }) => {
    // The password is checked before `signUp` runs, so a bad one doesn't use up the SMS code.
    signUp(world, fields, checkPassword(decrypt(fields.password)))
  },
  'POST /bcenterorg/orgidentities/fastregister_login': ({ world, fields }) => {
    // No password is chosen in this flow, so a random one is set; the person can log in by SMS or
    // set one through the recovery route.
    const account = asAccount(login(world, signUp(world, fields, crypto.randomUUID())))
    const { JWT, JSESSIONID, phone } = account.attributes!
    // `append` adds a separate `set-cookie` header for each cookie; `set` would leave just the
    // last one.
    const headers = new Headers()
    for (const pair of [`JSESSIONID=${JSESSIONID}`, `JWT=${JWT}`, `mobile=${phone}`])
      headers.append('set-cookie', `${pair}; Path=/; SameSite=Lax`)
    return Response.json({ code: 0, msg: '', data: account }, { headers })
  },
  'POST /account/sst_10000_retrieve': ({ world, fields }) => {
    const phone = decrypt(fields.phone)
    checkSms(world, phone, 6, decrypt(fields.vcode))
    const person = findByPhone(world, phone) ?? refuse('手机号未注册')
    // If the new password is refused, the old one stays, but the SMS code has been used up.
    person.password = checkPassword(decrypt(fields.retrieve))
  },
} satisfies Handlers<PublicCall>

export default {
  'GET /authinfo': ({ session }) => asAccount(session),
  'POST /valid_credentials': ({ person, fields }) => {
    if (decrypt(fields.principal) !== person.phone || decrypt(fields.credentials) !== person.password) refuse('密码错误')
  },
  'POST /bcenterorg/org/orgidentities/phone_info': ({ world, person, fields }) => {
    const phone = decrypt(fields.phone)
    // The old password is checked before the SMS code, so a typing error here doesn't cost the
    // code sent to the new number.
    if (decrypt(fields.oldPwd) !== person.password) refuse('原密码错误')
    checkSms(world, phone, 2, decrypt(fields.vcode))
    if (findByPhone(world, phone)) refuse('该手机号已注册')
    // `checkPassword` runs before anything is assigned, so phone and password change together or
    // not at all.
    Object.assign(person, { phone, password: checkPassword(decrypt(fields.pwd)) })
  },
  'POST /bcenterorg/org/orgidentities/blocking': ({ world, person }) => {
    const records = people(world)
    person.closed = true
    // The person stays in the list, since memberships and other records refer to it, but all its
    // logins end at once, including the current one.
    records.sessions = records.sessions.filter((session) => session.person !== person)
  },
  'POST /heartBeat/getTheLatestChanges': ({ world, session, person }): HeartbeatResponse => {
    // The marks are read before they are deleted, so each is reported once. Without any, undefined
    // spreads to nothing and just the session id is sent.
    const marks = nextHeartbeat(world)[person.id]
    delete nextHeartbeat(world)[person.id]
    return { sessionId: session.id, ...marks }
  },
  'POST /im/getUserSig': ({ world, person }) => signatureOf(world, person),
} satisfies HandlersFor<'im'> & HandlersFor<'org'> & HandlersFor<'others'>

export const controls = {
  /** The digits in the newest picture code. */
  pictureCode: (world) => [...codes(world).pictures.values()].at(-1),
  /** Opens the app with a person logged in, without the guide and the login page: `/kolt_rest/test/enter?name=李敏`. */
  enter: (world, { name, path = '/' }) => {
    const { accountInfoVo, myUnitList, sigVo } = admit(world, personNamed(world, name))
    const { JWT, JSESSIONID } = accountInfoVo.attributes!
    // The first unit that isn't disabled becomes the current one; a person without such a unit
    // gets an empty object.
    const vCurrentUnit = myUnitList.find(({ disabled }) => !disabled) ?? {}
    const lifeData = {
      vJWT: JWT,
      vJSESSIONID: JSESSIONID,
      vUserInfo: accountInfoVo,
      vUnits: myUnitList,
      vCurrentUnit,
      vSigVo: sigVo,
      vShowMarket: true,
    }
    // Escaping `<` keeps text such as `</script>` in a name from ending the script element. Inside
    // a JavaScript string the escape still reads as `<`.
    const asScript = (value: unknown) => JSON.stringify(value).replaceAll('<', '\\u003c')
    // `lifeData` is encoded twice: once as the JSON text to be stored, and once as a string
    // literal in the script. The storage is filled before the redirect, so the app finds the login
    // when it starts.
    const script = `localStorage.setItem('lifeData', ${asScript(JSON.stringify(lifeData))}); localStorage.setItem('launchFlag', 'true'); location.replace(location.origin + ${asScript(path)} + location.hash)`
    return new Response(`<!doctype html><script>${script}</script>`, { headers: { 'content-type': 'text/html; charset=utf-8' } })
  },
  /** Ends all logins. */
  expire: (world) => {
    people(world).sessions = []
  },
} satisfies Controls
