/*
 * Checks on sample screens how rows, an editor, hints and hidden inputs answer to pointer, keys
 * and focus. Controls are found by role and name, so the tests also hold the page to what it tells
 * assistive software. Where something must not happen, a later step that needs the unchanged
 * state, or a clock moved past the delay, gives the proof.
 */
import { expect, test } from 'vitest';
import { openScreen, phone } from '../harness/journey.ts';

test('a row takes taps and keys for the control it holds', async () => {
  const page = await openScreen('controls/行与按钮');

  const weather = page.getByRole('switch', { name: '显示天气' });
  const wechat = page.getByRole('switch', { name: '微信提醒' });
  expect([await weather.isChecked(), await wechat.isChecked()]).toEqual([true, true]);
  // The point is measured from the corner of the text's element, so the press meets the row's text
  // and not the switch.
  await page.getByText('显示天气').click({ position: { x: 200, y: 4 } });
  expect(await weather.isChecked()).toBe(false);
  await page.getByRole('button', { name: '帮助说明' }).click();
  expect(await wechat.isChecked()).toBe(false);

  const busy = page.getByRole('switch', { name: '邮件提醒' });
  // `press` focuses the switch before it sends the key. The comparison with the active element
  // then shows that the focus has stayed there.
  await busy.press('Space');
  expect(await busy.isChecked()).toBe(true);
  expect(await busy.evaluate(control => control === document.activeElement)).toBe(true);

  await page.getByRole('radio', { name: '按次数' }).press('ArrowDown');
  expect(await page.getByRole('radio', { name: '按日期' }).isChecked()).toBe(true);

  // A switch has no mixed state in ARIA. The row is therefore looked up as a checkbox while it is
  // indeterminate, and as a switch once Space has turned it on.
  const some = page.getByRole('checkbox', { name: '全部日历' });
  expect(await some.evaluate(control => control.matches(':indeterminate'))).toBe(true);
  await some.press('Space');
  expect(await page.getByRole('switch', { name: '全部日历' }).isChecked()).toBe(true);
});

test('an editor stays open while it saves', async () => {
  const page = await openScreen('controls/行与按钮');
  await page.getByRole('button', { name: '在表单中打开' }).click();
  const editor = page.getByRole('dialog', { name: '编辑清单' });
  await editor.getByLabel('清单名称').press('Enter');
  const save = editor.getByRole('button', { name: '保存中…' });
  await save.focus();
  // Escape during the save must leave the editor open: the next click needs a button inside it
  // that can be pressed. The second Escape is the one that takes the editor off the page.
  await save.press('Escape');
  await editor.getByRole('button', { name: '删除' }).click();
  await editor.getByRole('button', { name: '保存' }).press('Escape');
  await editor.waitFor({ state: 'detached' });
});

test('what is drawn where a finger has pressed shows no hint, under a mouse it does until it is pressed', async () => {
  const page = await openScreen('controls/行与按钮', { ...phone, hasOwnClock: true });
  await page.clock.install();
  const button = page.getByRole('button', { name: '帮助说明' });
  await page.getByText('显示天气').tap();
  // Browsers send this after a tap.
  await button.dispatchEvent('mouseover');
  // A full second on the page's own clock lets a delayed hint appear, so a count of zero means
  // more than that it was asked too early.
  await page.clock.runFor(1000);
  expect(await page.getByRole('tooltip').count()).toBe(0);
  await button.hover();
  await page.clock.runFor(1000);
  await page.getByRole('tooltip').waitFor();
  await page.mouse.down();
  await page.clock.runFor(1000);
  expect(await page.getByRole('tooltip').count()).toBe(0);
});

test('a hint that comes with the focus describes its control, until Escape', async () => {
  const page = await openScreen('controls/行与按钮');
  // After a key press, browsers treat focus set by script as keyboard focus. Without this Tab, the
  // `focus` below could count as one that needs no visible mark.
  await page.keyboard.press('Tab');
  const button = page.getByRole('button', { name: '说明', exact: true });
  await button.focus();
  const hint = page.getByRole('tooltip', { name: '国庆节前的周日上班' });
  await hint.waitFor();
  expect(await button.getAttribute('aria-describedby')).toBe(await hint.getAttribute('id'));
  await page.keyboard.press('Escape');
  await hint.waitFor({ state: 'detached' });
  expect(await button.getAttribute('aria-describedby')).toBeNull();
});

test.each(['行与按钮', '颜色'])('the hidden inputs of %s reach no further than what is seen', async view => {
  const page = await openScreen(`controls/${view}`);
  const inputs = page.locator('.MuiSwitch-root input, fieldset label input');
  // `evaluateAll` does not wait. On a page not yet drawn it would find no inputs, and the test
  // would pass without having measured one.
  await inputs.first().waitFor();
  const widening = await inputs.evaluateAll(found =>
    found.filter(input => {
      // One pixel of rounding is allowed on each side. With a label from 100 to 200, an input from
      // 99 to 201 passes and one that starts at 98 is reported. An input with neither ancestor is
      // reported, too.
      const { left, right } = input.getBoundingClientRect();
      const seen = input.closest('.MuiSwitch-root, label')?.getBoundingClientRect();
      return !seen || left < seen.left - 1 || right > seen.right + 1;
    }),
  );
  expect(widening).toHaveLength(0);
});
