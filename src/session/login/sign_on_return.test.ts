import { expect, test } from 'vitest'
import { readSignOnReturn } from './sign_on_return'

const separator = btoa('123456789012345678')
const success = (payload: string) => `zelvantoapp://authSuccess?h=${payload}`
const both = btoa('t=abc.def&r=ghi')

test.each([
  ['the tokens', success(separator + both), { access_token: 'abc.def', refresh_token: 'ghi' }],
  [
    'tokens before a second separator',
    success(separator + both + separator),
    { access_token: 'abc.def', refresh_token: 'ghi' },
  ],
  ['no refresh token', success(separator + btoa('t=abc')), { access_token: 'abc', refresh_token: undefined }],
  ['no separator', success(both), { code: 'SSO_ERROR', reason: 'H not found' }],
  ['no access token', success(separator + btoa('r=ghi')), { code: 'SSO_ERROR', reason: '& or T not found' }],
  ['what is no Base64', success(`${separator}%`), { code: 'UNEXPECTED' }],
  ['an unknown user', 'zelvantoapp://authError?reason=notfound', { code: 'SSO_ERROR', reason: 'lang-user-not-found' }],
  ['another reason', 'zelvantoapp://authError?reason=x', { code: 'SSO_ERROR', reason: 'lang-login-error' }],
  ['no reason', 'zelvantoapp://authError', { code: 'SSO_ERROR', reason: 'lang-login-error' }],
])('a return with %s', (_, url, expected) => {
  expect(readSignOnReturn(url, separator)).toMatchObject(expected)
})
