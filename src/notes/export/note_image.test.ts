/*
 * Drives NoteImageState without a view: the test passes in the loader of pictures and the function
 * that takes the picture, and reports heights by hand. Files and time come from the test device,
 * so a time limit passes by moving its clock.
 */
import { expect, onTestFinished, test, vi } from 'vitest';
import { createTestDevice } from '../../../host/testing/test_device.ts';
import { startServices } from '../../app/start/fixtures/start_services.ts';
import { DateTime } from '../../base/time/date_time.ts';
import { toastCenterKey } from '../../ui_common/feedback/toast_center.ts';
import { Note, noteTime } from '../store/note.ts';
import { NoteImageState, noteCardDate } from './note_image.ts';

const png = new Uint8Array([1]);

/**
 * Attaching starts the loading of the pictures, so the loads are already under way when a test
 * calls save.
 */
async function openCard(fields: ConstructorParameters<typeof Note>[0], loadPicture = async () => 'data:,') {
  vi.spyOn(console, 'info').mockReturnValue();
  const device = await createTestDevice();
  onTestFinished(() => device.dispose());
  const services = await startServices(device);
  const onSaved = vi.fn();
  const image = new NoteImageState({ services, note: new Note(fields), loadPicture, onSaved });
  onTestFinished(image.attach(() => {}));
  return { device, image, onSaved, toast: () => services.get(toastCenterKey).toast.value?.text };
}

test('a picture is taken once, when all pictures of the note are there or have failed', async () => {
  const content = '<p><img src="https://a.cn/1.png"></p><p><img src="https://a.cn/2.png"></p>';
  let arrive = (_url: string) => {};
  // The first load ends when arrive is called. The second never ends by itself, so only the time
  // limit can settle it.
  const loads = [new Promise<string>(resolve => (arrive = resolve)), new Promise<string>(() => {})];
  const { device, image, onSaved, toast } = await openCard({ title: ' 4/5 月: 计划 ', content }, () =>
    Promise.resolve(loads.shift() ?? ''),
  );
  const takePicture = vi.fn(async () => png);
  // The first call sets isSaving before it waits for anything, so the second one finds it set and
  // returns at once.
  const saved = Promise.all([image.save(takePicture), image.save(takePicture)]);
  arrive('data:,1');
  await vi.waitFor(() => expect(image.pictures.get('https://a.cn/1.png')).toEqual({ url: 'data:,1' }));
  expect(takePicture).not.toHaveBeenCalled();
  // This reaches the limit of a load. The failure is turned into the state 'failed' and not passed
  // on, so save goes on with the picture missing.
  device.clock.advance(15_000);
  await saved;
  expect(image.pictures.get('https://a.cn/2.png')).toBe('failed');
  expect(takePicture).toHaveBeenCalledTimes(1);
  // Each run of blanks and forbidden characters becomes one space: the slash between 4 and 5 does,
  // and so does the colon with the blank after it. The ends are trimmed.
  expect(device.userFiles.saved).toMatchObject([{ name: '4 5 月 计划.png', bytes: png }]);
  expect([onSaved.mock.calls.length, toast()]).toEqual([1, '已保存']);
});

test('whoever could not save may try again', async () => {
  vi.spyOn(console, 'error').mockReturnValue();
  const { device, image, onSaved, toast } = await openCard({ title: '' });
  // A failed capture has its own message and ends the save early, yet isSaving is reset, or the
  // next call would do nothing.
  await image.save(() => Promise.reject(new Error('No canvas')));
  expect(toast()).toBe('截图失败，请重试');
  vi.spyOn(device.userFiles, 'save').mockRejectedValueOnce(new Error('disk'));
  await image.save(async () => png);
  expect(toast()).toBe('保存失败：disk');
  expect([image.isSaving, onSaved.mock.calls.length]).toEqual([false, 0]);
  await image.save(async () => png);
  // The file is the first one stored, so the two failed tries left none. An empty title gives the
  // fallback name.
  expect(device.userFiles.saved[0]?.name).toBe('cvcal_note.png');
});

test('only a long note can be cut, and one with pictures is not', async () => {
  const { image } = await openCard({ content: '<p>一</p>' });
  // The limit itself still counts as short, and 481 is the first height that is long.
  image.contentMeasured(480);
  expect([image.isLong, image.showsAll]).toEqual([false, true]);
  image.contentMeasured(481);
  expect([image.isLong, image.showsAll]).toEqual([true, false]);
  image.toggle('isFullText');
  expect(image.showsAll).toBe(true);
  const { image: withPicture } = await openCard({ content: '<p><img src="https://a.cn/1.png"></p>' });
  withPicture.contentMeasured(481);
  // A note with a picture starts with isFullText on, so it shows everything although its height
  // makes it long.
  expect(withPicture.showsAll).toBe(true);
});

test('the day of the note, else that of its last change', () => {
  const today = DateTime.wall(2026, 3, 7);
  const changed = (year: number) => new Note({ updatedAt: noteTime(DateTime.wall(year, 1, 2).instant) });
  // A day of its own wins over the last change and is written with its year, even in the current
  // one. A change drops the year only when it is that of today.
  const dated = changed(2026).copyWith({ year: 2026, month: 5, day: 1 });
  const texts = [dated, changed(2026), changed(2025)].map(note => noteCardDate(note, today));
  expect(texts).toEqual(['2026年5月1日', '1月2日', '2025年1月2日']);
});
