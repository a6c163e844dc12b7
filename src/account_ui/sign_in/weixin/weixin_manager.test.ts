/*
 * Plays answers of WeChat to the handler inside a started account app, and reads the outcome from
 * toasts, recorded requests, the sign-in state and the opened pages. App and handler are new for
 * each test, so no code counts as handled when a test begins.
 */
import { afterEach, beforeEach, expect, test, vi } from 'vitest';
import { type AccountApp, startAccountApp } from '../../../../tests/harness/account_app.ts';
import { OpenLayers } from '../../../ui_common/dialogs/open_layers.ts';
import { LoadingOverlay, loadingOverlayKey } from '../../../ui_common/feedback/loading_overlay.ts';
import { toastCenterKey } from '../../../ui_common/feedback/toast_center.ts';
import { completeProfilePageKey } from './complete_profile.ts';
import { askWeChat, type WeChat } from './we_chat.ts';
import { WeixinManager } from './weixin_manager.ts';

let app: AccountApp;
let weixin: WeixinManager;
beforeEach(async () => {
  app = await startAccountApp();
  app.services.provide(loadingOverlayKey, new LoadingOverlay(new OpenLayers()));
  weixin = new WeixinManager(app.services);
});
afterEach(() => app[Symbol.asyncDispose]());

test.each([
  [{ errCode: -2 }, '已取消'],
  [{ errCode: -4 }, '已拒绝授权'],
  [{ errCode: -3 }, '授权失败(-3)'],
  [{ errCode: 0, state: 'login' }, '授权码为空'],
  [{ errCode: 0, code: 'lily', state: 'bind' }, '请先登录账号'],
  [{ errCode: 0, code: 'lily', state: 'login' }, '微信服务暂时不可用'],
])('%o: %s', async (response, message) => {
  await weixin.onResponse(response);
  expect([app.told, app.users.isSignedIn]).toEqual([message, false]);
});

test('an answer signs in once, and a new user is invited to bind an address', async () => {
  app.service.fault('weixin');
  const answers: Promise<void>[] = [];
  const weChat: Pick<WeChat, 'requestAuthorisation'> = {
    async requestAuthorisation({ state }) {
      const response = { errCode: 0, code: 'lily', state };
      // Neither call is awaited here: the first marks itself as running before its first wait, so
      // the second meets that mark and ends in the one toast expected below.
      answers.push(weixin.onResponse(response), weixin.onResponse(response));
      return true;
    },
  };
  const told = vi.spyOn(app.services.get(toastCenterKey), 'showOverlayToast');
  expect(await askWeChat(weChat, 'login')).toBe(true);
  await Promise.all(answers);
  expect(told.mock.calls).toEqual([['微信登录处理中...']]);
  // The same code comes a third time, now that nothing is running. It is dropped without a second
  // request, and the toast of the sign-in stays.
  await weixin.onResponse({ errCode: 0, code: 'lily', state: 'login' });
  const asked = app.device.http.requests.filter(({ url }) => url.endsWith('/weixin/app/login'));
  expect([asked.length, app.users.isSignedIn]).toEqual([1, true]);
  expect(app.services.get(toastCenterKey).toast.value?.text).toBe('注册成功');
  // Exactly the delay of the welcome; the page opens only after it.
  app.device.clock.advance(800);
  expect(app.pages.inputs.has(completeProfilePageKey.name)).toBe(true);
});
