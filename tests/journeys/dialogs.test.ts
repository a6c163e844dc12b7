/*
 * Drives a sample screen of dialogs and menus, and one for waiting, by keyboard, touch, mouse,
 * back gesture and input method. The samples write their result on the page, such as 文字输入：null
 * after a dialog was left without an answer, and the tests wait for that text to know that the
 * dialog has closed. Where timing decides, events are mostly dispatched inside the page with time
 * stamps set by hand, or the clock of the page is stopped and moved on, so that slow machines do
 * not change the outcome.
 */
import type { Page } from 'playwright-core';
import { expect, test } from 'vitest';
import { openScreen, phone } from '../harness/journey.ts';

const samples = 'controls/对话框与菜单';
const press = async (page: Page, ...keys: string[]) => {
  for (const key of keys) await page.keyboard.press(key);
};
/**
 * Gives the text of the focused element. When nothing has the focus that is the body, whose text
 * is the whole page, so a comparison with one button's name fails.
 */
const focused = (page: Page) => page.evaluate(() => document.activeElement?.textContent);
/** The buttons that a screen reader finds. */
async function readOut(page: Page) {
  // The tree comes from the browser's own protocol. It holds what is exposed to assistive
  // technology, which a search in the DOM would not tell.
  const devTools = await page.context().newCDPSession(page);
  const { nodes } = await devTools.send('Accessibility.getFullAXTree');
  await devTools.detach();
  return nodes
    .filter(({ role, ignored }) => role?.value === 'button' && !ignored)
    .map(node => node.name?.value);
}

test('the keyboard alone leads through menus and dialogs, and back to where it was', async () => {
  const page = await openScreen(samples);

  await page.getByRole('button', { name: '菜单', exact: true }).focus();
  await press(page, 'Enter');
  await page.getByRole('menu').waitFor();
  // End goes to the last item of the menu, and Enter chooses it. The menu is gone when the
  // question is answered, so the focus has to return to the button that opened the menu.
  await press(page, 'End', 'Enter');
  await page.getByRole('alertdialog', { name: '确认删除' }).waitFor();
  await press(page, 'Escape');
  await page.getByText('菜单：false').waitFor();
  expect(await focused(page)).toBe('菜单');

  await page.getByRole('button', { name: '文字输入' }).focus();
  await press(page, 'Enter');
  await page.getByRole('dialog', { name: '编辑标签' }).waitFor();
  // Only the three buttons of the dialog may be listed: those of the page behind it have to be
  // hidden from a screen reader while it is open.
  await expect.poll(() => readOut(page)).toEqual(['删除', '取消', '保存']);
  await press(page, 'Tab', 'Enter');
  await page.getByRole('alertdialog').waitFor();
  await press(page, 'Escape');
  await page.getByRole('alertdialog').waitFor({ state: 'detached' });
  // Focus goes back one level at a time: first to the button that asked the question, and after
  // the next Escape to the one that opened the dialog.
  expect(await focused(page)).toBe('删除');
  await press(page, 'Escape');
  await page.getByText('文字输入：null').waitFor();
  expect(await focused(page)).toBe('文字输入');

  // A notice beside the page, which is gone with its answer.
  await page.evaluate(() => {
    // The notice is appended to the body, outside the elements of the screen. Its click removes
    // the paragraph with the focused button in it, while the outer element stays. A browser then
    // leaves the focus on the body, so the page itself has to give it back to the button that had
    // it before.
    const notice = document.body.appendChild(document.createElement('div'));
    const button = notice
      .appendChild(document.createElement('p'))
      .appendChild(document.createElement('button'));
    button.addEventListener('click', () => button.parentElement?.remove());
    button.focus();
  });
  await press(page, 'Enter');
  await expect.poll(() => focused(page)).toBe('文字输入');
});

test('who types on a phone does not work by keyboard: nothing has a frame afterwards', async () => {
  const page = await openScreen(samples, phone);
  await page.getByRole('button', { name: '文字输入' }).tap();
  await page.getByRole('textbox').tap();
  await page.keyboard.type('会');
  await page.goBack();
  await page.getByText('文字输入：null').waitFor();
  // A solid outline in a fully transparent colour is no visible frame, so both style and colour
  // are checked.
  const hasFrame = () =>
    page.evaluate(() => {
      const { outlineStyle, outlineColor } = getComputedStyle(document.activeElement ?? document.body);
      return outlineStyle === 'solid' && outlineColor !== 'rgba(0, 0, 0, 0)';
    });
  expect(await hasFrame()).toBe(false);
  // The Tab key turns to work by keyboard. The frame that now appears also proves that the check
  // above can find one.
  await press(page, 'Tab');
  expect(await hasFrame()).toBe(true);
});

test('a form keeps what is typed when it becomes a sheet, and is pulled down to close', async () => {
  const page = await openScreen(samples);
  await page.getByRole('button', { name: '表单' }).click();
  await page.getByLabel('名称').fill('发布会');
  await page.setViewportSize(phone);
  // The change to a sheet takes a moment. It is complete when the dialog is as wide as the window,
  // and the width is handed over because the function runs in the page.
  await page.waitForFunction(
    width => document.querySelector('[role=dialog]')?.clientWidth === width,
    phone.width,
  );
  expect(await page.getByLabel('名称').inputValue()).toBe('发布会');

  const title = await page.getByRole('heading', { name: '新建清单' }).boundingBox();
  const top = title?.y ?? 0;
  // The sheet is taken at its heading and pulled down by 200 pixels, which must be enough to close
  // it without an answer.
  await page.mouse.move(100, top);
  await page.mouse.down();
  await page.mouse.move(100, top + 200);
  await page.mouse.up();
  await page.getByText('表单：null').waitFor();
});

test('Enter ends a word that is being composed, not the dialog', async () => {
  const page = await openScreen(samples);
  await page.getByRole('button', { name: '文字输入' }).click();
  await page.getByRole('textbox').press('End');
  const input = await page.context().newCDPSession(page);
  await input.send('Input.imeSetComposition', { text: 'hui', selectionStart: 3, selectionEnd: 3 });
  // Browsers report key code 229 for a key that the input method handles itself. This Enter
  // belongs to the composition, so the dialog has to stay open. The text inserted next replaces
  // the composed "hui".
  await input.send('Input.dispatchKeyEvent', {
    type: 'rawKeyDown',
    code: 'Enter',
    windowsVirtualKeyCode: 229,
  });
  await input.send('Input.insertText', { text: '会' });
  expect(await page.getByRole('textbox').inputValue()).toBe('春季发布会会');
  await press(page, 'Enter');
  await page.getByText('文字输入："春季发布会会"').waitFor();
});

test('a double press opens a dialog as one press does, and a press beside it closes it', async () => {
  const page = await openScreen(samples);
  // The second press of the pair comes when the dialog is already opening. It must neither close
  // it nor press something in it.
  await page.getByRole('button', { name: '文字输入' }).dblclick();
  await page.getByRole('button', { name: '删除', exact: true }).dblclick();
  await page.getByRole('alertdialog').waitFor();
  // The corner lies beside both dialogs, yet only the upper one may close. The Escape after it is
  // for the lower one.
  await page.mouse.click(5, 5);
  await page.getByRole('alertdialog').waitFor({ state: 'detached' });
  await press(page, 'Escape');
  await page.locator('[role=dialog]').waitFor({ state: 'detached' });
});

test('a press counts for what could be seen when the finger went down', async () => {
  const page = await openScreen(samples);
  await page.getByRole('button', { name: '文字输入' }).waitFor();
  // Each row names the case, the role of what lies above, the role of what lies below, the pause
  // in milliseconds and how many presses have to reach the lower button. Under a question a press
  // is dropped after 400 and counts after 600; under another dialog it is dropped after 200 and
  // counts after 300. With nothing above, both presses go to the same button: two count for a
  // plain button, but only one for a checkbox.
  const presses = [
    ['what lay below a question', 'alertdialog', 'main', 400, 0],
    ['the same a while later', 'alertdialog', 'main', 600, 1],
    ['a form below its picker, by a double press', 'dialog', 'dialog', 200, 0],
    ['the form, as the next thing to press', 'dialog', 'dialog', 300, 1],
    ['a button that stood there', '', 'main', 100, 2],
    ['the same tick', '', 'checkbox', 400, 1],
  ] as const;
  /**
   * Presses twice at one place, so many milliseconds apart. The first press removes `over`. Gives how often `under` was
   * pressed.
   */
  const counts = await page.evaluate(
    presses =>
      presses.map(([what, over, under, pause], at) => {
        // Appends a box with the role to the body and gives the button inside it.
        const add = (role: string) => {
          const box = document.body.appendChild(document.createElement('div'));
          box.role = role;
          return box.appendChild(document.createElement('button'));
        };
        let count = 0;
        const below = add(under);
        // The button of a checkbox row has to carry that role itself, because the press is
        // dispatched on the button and not on its box.
        below.role = under === 'checkbox' ? under : 'button';
        below.addEventListener('click', () => count++);
        const above = over ? add(over) : null;
        above?.addEventListener('click', () => above.parentElement?.remove());
        // Cases are ten seconds apart, far more than the longest pause of 600, so that the presses
        // of one do not affect the next. The fourth, for instance, starts at 1e9 + 30,000.
        const start = 1e9 + at * 10_000;
        for (const time of [start, start + pause]) {
          // The first press removes the upper box, so its button is no longer connected and the
          // second press goes to the lower one.
          const pressed = above?.isConnected ? above : below;
          for (const type of ['pointerdown', 'click']) {
            const event = new PointerEvent(type, { bubbles: true, isPrimary: true, detail: 1 });
            // The time stamp of an event is read-only and inherited, so a property on the event
            // itself has to hide it.
            Object.defineProperty(event, 'timeStamp', { value: time });
            pressed.dispatchEvent(event);
          }
        }
        return [what, count];
      }),
    presses,
  );
  expect(counts).toEqual(presses.map(([what, , , , expected]) => [what, expected]));
});

test('who ticks off a list changes no row that has just come to the place of another one', async () => {
  const page = await openScreen(samples);
  await page.getByRole('button', { name: '文字输入' }).waitFor();
  const done = await page.evaluate(async () => {
    const list = document.body.appendChild(document.createElement('ul'));
    list.style.cssText = 'position: fixed; inset: 0 auto auto 0';
    const ticked: string[] = [];
    const ticks = ['甲', '乙', '丙', '更多'].map(name => {
      const row = list.appendChild(document.createElement('li'));
      const button = row.appendChild(document.createElement('button'));
      if (name !== '更多') button.role = 'checkbox';
      button.ariaLabel = name;
      button.style.height = '44px';
      button.addEventListener('click', () => {
        ticked.push(name);
        // Only these two rows vanish when ticked. The rows below them then move up by one place.
        if (name === '甲' || name === '乙') row.remove();
      });
      return button;
    });
    const press = (button?: Element) => {
      // The position is measured at each press, so it is where the button lies now and not where
      // it was created.
      const { x = 0, y = 0 } = button?.getBoundingClientRect() ?? {};
      const at = { clientX: x + 2, clientY: y + 2 };
      for (const type of ['pointerdown', 'click']) {
        button?.dispatchEvent(new PointerEvent(type, { bubbles: true, isPrimary: true, detail: 1, ...at }));
      }
    };
    press(ticks[0]);
    // Events dispatched by a script run within it, so microtasks, such as the callback of a
    // mutation observer, get their turn only here.
    await null;
    // With 甲 gone, 丙 lies where 乙 was and 更多 where 丙 was. Neither press may count, although 更多 is
    // no checkbox. After the 600 milliseconds below, 乙 can be ticked again.
    press(ticks[2]);
    press(ticks[3]);
    await new Promise(resolve => setTimeout(resolve, 600));
    press(ticks[1]);
    // A key that is held presses again and again.
    for (let time = 0; time < 5; time++) ticks[2]?.click();
    return ticked;
  });
  expect(done).toEqual(['甲', '乙', '丙']);
});

test('who ticks off a list does not answer the question that a tick brings', async () => {
  const page = await openScreen(samples);
  await page.getByRole('button', { name: '选择', exact: true }).evaluate(button => {
    button.role = 'checkbox';
    button.addEventListener('click', () => {
      // Kept on the body as text, because the later calls run in the page separately. It counts
      // from the same origin as the time stamps of events, so a pause can be added to it.
      document.body.dataset.ticked = `${performance.now()}`;
    });
  });
  const pressBeside = (pause: number) =>
    page.evaluate(pause => {
      for (const type of ['pointerdown', 'mousedown', 'click']) {
        const event = new PointerEvent(type, { bubbles: true, isPrimary: true, detail: 1 });
        Object.defineProperty(event, 'timeStamp', { value: Number(document.body.dataset.ticked) + pause });
        // The element is looked up for each event, since an earlier one may already have changed
        // what lies at that point.
        document.elementFromPoint(2, 2)?.dispatchEvent(event);
      }
    }, pause);
  const tick = page.getByRole('checkbox', { name: '选择', exact: true });
  const question = page.getByRole('alertdialog');
  await tick.click();
  await question.waitFor();
  await press(page, 'Escape');
  await question.waitFor({ state: 'detached' });
  // Whoever presses for a menu waits for it.
  await page.getByText('在这里点右键').click({ button: 'right' });
  await page.getByRole('menuitem').first().click();
  await page.getByText('右键：').waitFor();

  await tick.click();
  await question.waitFor();
  // A press 300 milliseconds after the tick must leave the question open, and one after 5000 has
  // to answer it.
  await pressBeside(300);
  expect(await page.getByText('选择：').count()).toBe(0);
  await pressBeside(5000);
  await page.getByText('选择：').waitFor();
});

test('a dialog over another darkens the page no further, and the back gesture closes it alone', async () => {
  const page = await openScreen(samples);
  await page.getByRole('button', { name: '文字输入' }).click();
  await page.getByRole('button', { name: '删除', exact: true }).click();
  await page.getByRole('alertdialog').waitFor();
  // The page is darkened only once.
  const shades = await page.locator('.MuiBackdrop-root').evaluateAll(backdrops => {
    // A browser reports a transparent background as rgba(0, 0, 0, 0). The backdrops come in the
    // order of the document, the lower dialog's first.
    return backdrops.map(backdrop => getComputedStyle(backdrop).backgroundColor !== 'rgba(0, 0, 0, 0)');
  });
  expect(shades).toEqual([true, false]);
  await page.goBack();
  await page.getByRole('alertdialog').waitFor({ state: 'detached' });
  await page.getByRole('dialog', { name: '编辑标签' }).waitFor();
  await page.goBack();
  await page.getByText('文字输入：null').waitFor();
});

test('while the user has to wait, no key and no back gesture leads elsewhere', async () => {
  const page = await openScreen('controls/等待', { hasOwnClock: true });
  await page.clock.install();
  // From here time in the page stands still, so the import cannot end while the keys are being
  // pressed.
  await page.clock.pauseAt(Date.now() + 1000);
  await page.getByRole('button', { name: '导入' }).focus();
  await press(page, 'Enter');
  const overlay = page.getByRole('dialog', { name: '正在导入系统日历' });
  await overlay.waitFor();
  // If one of these got through, the wait would be closed or the focus would move, and Enter might
  // press something behind it.
  await press(page, 'Escape', 'Tab', 'Enter');
  await page.goBack();
  // Time moves by hand: after 1300 milliseconds the name tells 60%, and 2000 more bring the end.
  await page.clock.runFor(1300);
  await page.getByRole('dialog', { name: '正在导入系统日历 60%' }).waitFor();
  await page.clock.runFor(2000);
  await overlay.waitFor({ state: 'detached' });
  expect(await focused(page)).toBe('导入');
});
