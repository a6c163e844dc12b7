/*
 * Checks themes with a picture in two ways. The first test uses the running app and compares
 * screenshots to learn where the picture shows through, in wide and narrow windows and after a
 * change to plain colours. The second one calculates: it takes the extreme spots of every picture,
 * lays the theme's colours over them and measures the contrast of the texts. There the page serves
 * only to decode the pictures.
 */
import { readFile, writeFile } from 'node:fs/promises';
import { join } from 'node:path';
import type { Locator, Page } from 'playwright-core';
import { expect, test } from 'vitest';
import { SystemClock } from '../../src/base/time/clock.ts';
import { CalendarEvent } from '../../src/events/model/calendar_event.ts';
import { type Color, colorOf, contrastRatio, layOver } from '../../src/ui_common/look/color.ts';
import { colorPresetOf } from '../../src/ui_common/look/color_presets.ts';
import { imageThemes } from '../../src/ui_common/look/pictures/image_themes.ts';
import { lookOverPicture } from '../../src/ui_common/look/pictures/look_over_picture.ts';
import { addEvents } from '../harness/add_events.ts';
import { desktop, openPage, phone, startApp } from '../harness/journey.ts';

/** Whether the picture shows through at a place. Looks twice, with another colour in place of the picture. */
async function letsPictureThrough(page: Page, place: Locator): Promise<boolean> {
  const seen: Buffer[] = [];
  for (const color of ['red', 'blue']) {
    // Both rules weigh the same, so the one added last wins: red first, then blue. The tags stay
    // in the page until it is loaded anew, and a further call simply adds two more.
    await page.addStyleTag({ content: `#root > * { --cv-solid-sheet: ${color} !important }` });
    // A running animation could make the two shots differ although nothing shines through, so
    // animations are stopped.
    seen.push(await place.screenshot({ animations: 'disabled' }));
  }
  return !seen[0]?.equals(seen[1] ?? Buffer.of());
}

test('the picture of a theme lies behind the pages, not behind what opens over them, and plain colours end it', async () => {
  const app = await startApp();
  const preferences = {
    policiesAccepted: true,
    onboarding_shown_v1: true,
    mobileNavTabs: ['calendar', 'upcoming'],
  };
  // The preferences and the event are written to the data folder first, and the restart makes the
  // app read them. An event of today that lasts all day is in sight at any hour.
  await writeFile(join(app.dataDir, 'preferences.json'), JSON.stringify(preferences));
  await addEvents(app.dataDir, [
    new CalendarEvent({ title: '体检', start: new SystemClock().today, allDay: true }),
  ]);
  await app.restart();
  const page = await openPage({ app });
  const inAppearance = async (...choices: string[]) => {
    await page.getByRole('button', { name: '设置', exact: true }).click();
    await page.getByRole('button', { name: '外观设置' }).click();
    // The choices are clicked in the order given, first the kind of theme and then the theme.
    // Without any, the call just opens the settings.
    for (const choice of choices) await page.locator('label', { hasText: choice }).click();
  };
  const scheme = () => page.locator('html').getAttribute('data-scheme');

  await inAppearance('图片主题', '深海蓝');
  await expect.poll(scheme).toBe('dark');
  await page.keyboard.press('Escape');
  // A locator is looked up anew at each use. This one therefore also finds the heading after the
  // window has become narrow and after the app has started again.
  const weekday = page.getByRole('main').getByText('三', { exact: true }).filter({ visible: true }).last();
  expect(await letsPictureThrough(page, weekday)).toBe(true);

  const item = page.getByText('体检').filter({ visible: true }).first();
  await item.click({ button: 'right' });
  expect(await letsPictureThrough(page, page.getByRole('menuitem').first())).toBe(false);
  await page.keyboard.press('Escape');
  await page.getByRole('button', { name: '新建日程' }).click();
  const title = page.getByLabel('日程标题');
  expect(await letsPictureThrough(page, title)).toBe(false);
  const dates = page.getByRole('button', { name: /月\d+日 周/ });
  await dates.click();
  await dates.last().click();
  const picked = page.getByRole('button', { name: '确定' });
  expect(await letsPictureThrough(page, picked)).toBe(false);
  await picked.click();
  await page.keyboard.press('Escape');
  await title.waitFor({ state: 'hidden' });

  // The narrow window has a layout of its own, so page and card are looked at once more. The
  // heading lets the picture through, the card of the event does not.
  await page.setViewportSize(phone);
  expect(await letsPictureThrough(page, weekday)).toBe(true);
  await page.getByRole('navigation').getByText('近期事件').click();
  expect(await letsPictureThrough(page, item)).toBe(false);
  await page.setViewportSize(desktop);

  await inAppearance('纯色主题', '浅色');
  await expect.poll(scheme).toBe('light');
  await app.restart();
  // Loading the page again also drops the added styles, so the app's own choice of colours is what
  // counts from here.
  await page.goto(app.url);
  await item.waitFor();
  expect(await letsPictureThrough(page, weekday)).toBe(false);
  expect(await scheme()).toBe('light');
  await inAppearance();
  expect(await page.getByRole('radio', { name: '松石' }).isChecked()).toBe(true);
});

/** The darkest and the lightest of all spots of a picture that are as large as a small letter. */
async function extremesOf(page: Page, file: string): Promise<Record<'light' | 'dark', Color>> {
  // The file is read by the test and handed over as text, since the page has no access to the
  // folder.
  const data = (await readFile(file)).toString('base64');
  const [darkest, lightest] = await page.evaluate(async data => {
    const picture = new Image();
    picture.src = `data:image/webp;base64,${data}`;
    await picture.decode();
    // Every pixel of the small canvas stands for about 16 by 16 of the picture: 1600 pixels in
    // width become 100. Single bright or dark points are thereby evened out, as no letter is as
    // small as they are.
    const [width, height] = [Math.round(picture.width / 16), Math.round(picture.height / 16)];
    const canvas = new OffscreenCanvas(width, height).getContext('2d');
    if (!canvas) throw new Error('no canvas');
    canvas.imageSmoothingQuality = 'high';
    canvas.drawImage(picture, 0, 0, width, height);
    const { data: channels } = canvas.getImageData(0, 0, width, height);
    const spots = Array.from({ length: width * height }, (_, at) => {
      // A pixel takes four bytes, so pixel 3 begins at byte 12. The opacity byte is left aside,
      // and 255 is put in front for a full colour.
      const [red = 0, green = 0, blue = 0] = channels.subarray(4 * at);
      return { lightness: 0.21 * red + 0.72 * green + 0.07 * blue, color: [255, red, green, blue] as const };
    });
    spots.sort((a, b) => a.lightness - b.lightness);
    return [spots[0]?.color, spots.at(-1)?.color];
  }, data);
  if (!darkest || !lightest) throw new Error(`${file} is empty`);
  return { dark: colorOf(darkest), light: colorOf(lightest) };
}

/**
 * These are names of style variables without their `--cv-` in front. A colour that is to be used
 * for text is checked only if it stands here.
 */
const textColors = ['text', 'muted', 'accent-text', 'error', 'warning', 'success', 'rest-day', 'off', 'work'];

test('all texts can be read on every picture, on the page itself and on its cards', async () => {
  const page = await openPage({ app: await startApp() });
  const faint: string[] = [];
  for (const theme of imageThemes) {
    const palette = colorPresetOf(theme.colorPresetKey)[theme.brightness];
    for (const form of ['landscape', 'portrait']) {
      const file = `assets/images/themes/${form}/${theme.key.replaceAll('_', '-')}.webp`;
      const spots = await extremesOf(page, file);
      const { variables } = lookOverPicture({ theme, address: '', isCompact: form === 'portrait' }, palette);
      const color = (name: string): Color => {
        // The style has the opacity at the end, the number needs it at the front: `#12345680`
        // becomes 0x80123456. Without an opacity `ff` is used, which covers fully.
        const [, digits = '', opacity = 'ff'] = /#(\w{6})(\w\w)?/.exec(variables[`--cv-${name}`] ?? '') ?? [];
        return Number(`0x${opacity}${digits}`);
      };
      // The hardest spot is the one closest to the text: the darkest under the dark letters of a
      // light theme, the lightest under those of a dark one. Spots between them are easier to read
      // on.
      const ground = layOver(color('solid-sheet'), spots[theme.brightness === 'light' ? 'dark' : 'light']);
      // A card lies on the page's ground and may let some of it through, so its colour is worked
      // out over that ground.
      for (const [place, behind] of Object.entries({ ground, card: layOver(color('surface'), ground) })) {
        // Weak contrasts are collected and not thrown, so one run names every theme, form and
        // place with its faint colours.
        const hardToRead = textColors.filter(name => contrastRatio(color(name), behind) < 4.45);
        if (hardToRead.length > 0) faint.push(`${theme.name}, ${form}, ${place}: ${hardToRead}`);
      }
    }
  }
  expect(faint).toEqual([]);
});
