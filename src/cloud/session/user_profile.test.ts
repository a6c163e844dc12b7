/*
 * Pins down how loosely typed answers of the service become nicknames, profiles, switches and
 * result codes. The cases are tables of input and expected reading, and the profile cases also go
 * through toJson and back, so a key changed on one side only shows up here.
 */
import { expect, test } from 'vitest';
import type { JsonObject } from '../../base/text/json_object.ts';
import { parseApiResult } from './api_result.ts';
import { decodeNickname } from './nickname.ts';
import { UserBindings } from './user_bindings.ts';
import { UserNotifySettings } from './user_notify_settings.ts';
import { UserProfile } from './user_profile.ts';

// Null means that the text is no encoded name, and UserProfile.fromJson then keeps it as it is.
// Plain names such as Lily consist of Base64 letters too, so the alphabet alone cannot decide.
test.each([
  ['Lily', null],
  ['Michelle', null],
  ['NICK', null],
  ['20261231', null],
  ['LiNa', null],
  ['ViVi', null],
  ['yanluo88', null],
  ['6666', null],
  ['666a', null],
  ['566a', null],
  ['56665666', null],
  ['小明', null],
  ['5bCP5piO', '小明'],
  ['TGlseQ==', 'Lily'],
  ['AAAAAA==', null],
])('the nickname %s is read as %s', (text, name) => {
  expect(decodeNickname(text)).toBe(name);
});

test.each<[JsonObject, object]>([
  [
    { headimgurl: 'a', head_url: 'b', create_time: 1_700_000_000_000 },
    { avatarUrl: 'a', createdAt: 1_700_000_000 },
  ],
  [
    { head_url: 'b', create_time_unix: '1700000000', login_time: '2023-11-14T22:13:20Z' },
    { avatarUrl: 'b', createdAt: 1_700_000_000, lastSignInAt: 1_700_000_000 },
  ],
  [
    { phone_verified: true, email_verified: 1, has_password: 1, login_time: 'soon' },
    { phoneVerified: false, emailVerified: true, hasPassword: false, lastSignInAt: 0 },
  ],
])('a profile is read from %o, and as it was stored', (json, fields) => {
  const profile = UserProfile.fromJson({ id: 5, ...json });
  expect(profile).toMatchObject({ id: 5, ...fields });
  // None of the rows has a qq, so it is read as null; toJson writes that as empty text, which
  // comes back as empty text.
  expect(UserProfile.fromJson(profile.toJson())).toEqual(profile.copyWith({ qq: '' }));
});

test('switches are read as loosely as they are written', () => {
  const bindings = { email_bound: 'YES ', weixin_bound: 2, weixin_mp_subscribed: 'no' };
  expect(UserBindings.fromJson(bindings).toJson()).toEqual({
    email_bound: true,
    weixin_bound: true,
    weixin_mp_subscribed: false,
  });
  // The fraction of 1.9 is dropped, which leaves 1 and thus on.
  expect(UserNotifySettings.fromJson({ email_notify: '1', app_notify: 1.9, sms_notify: 'x' })).toMatchObject({
    emailNotify: true,
    appNotify: true,
    smsNotify: false,
  });
});

// A failing HTTP status outweighs an errcode of 0, as the 401 row shows, whereas an unreadable
// errcode under status 200 counts as success.
test.each([
  [200, '{"errcode":"0","a":1}', 0],
  [200, '{"error":-11,"message":"过期"}', -11],
  [200, '{"errcode":"x"}', 0],
  [200, '[]', -1],
  [401, '{"errcode":0}', 401],
  [401, '<p>', 401],
  [502, '<p>', -1],
  [503, '{"a":1}', 503],
])('an answer %i %s has the code %i', (status, text, code) => {
  expect(parseApiResult(status, text)).toMatchObject({ ok: code === 0, code });
});
