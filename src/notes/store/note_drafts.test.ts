/*
 * Checks how drafts are written, offered again, dropped and put aside, on a test device whose
 * clock moves when a test advances it. A second `NoteDrafts` or `draftOf` on the same device plays
 * the app opened again: it shares no typed words with the first, so what it gives comes from the
 * disk. The tests share one note, and each gets a fresh device, so no draft passes from one test
 * to the next.
 */
import { afterEach, beforeEach, expect, test, vi } from 'vitest';
import { createTestDevice, type TestDevice } from '../../../host/testing/test_device.ts';
import type { DeltaDocument } from '../../richtext/delta/delta_document.ts';
import { deltaToPlainTextWithImagePlaceholder } from '../../richtext/delta/delta_text.ts';
import { noteHtmlToDelta } from '../../richtext/delta/html_to_delta.ts';
import { cleanUpDrafts } from './clean_up_drafts.ts';
import { Note, noteTime } from './note.ts';
import { draftOf } from './note_draft_file.ts';
import { NoteDrafts } from './note_drafts.ts';

let device: TestDevice;
const note = new Note({ id: '42', content: '<p>旧</p>', createdAt: noteTime(1_700_000_000_123) });
const stored = noteHtmlToDelta(note.content);
const typed: DeltaDocument = [{ insert: '新\n' }];
/**
 * Account 0, note id 42 and the milliseconds of `createdAt`, joined as `draftName` joins them. The
 * tests of damaged drafts write to this path directly.
 */
const path = 'note_drafts/0_42_1700000000123.json';

beforeEach(async () => {
  device = await createTestDevice();
  vi.spyOn(console, 'error').mockReturnValue();
});
afterEach(() => device.dispose());

test('whenever the app is killed while the user types, no more than the last second is missing', async () => {
  let draft = draftOf(new NoteDrafts(device), note);
  let text = '';
  for (let kill = 0; kill < 10; kill++) {
    const lettersBefore = Math.floor(Math.random() * 60);
    for (let letter = 0; letter < lettersBefore; letter++) {
      text += '字';
      // The document is built when the timer fires, not here, so a write takes in the letters
      // typed since the wait began.
      draft.writeSoon(() => [{ insert: `${text}\n` }]);
      device.clock.advance(100);
    }
    // The timer starts a write that nobody awaits. This read waits its turn behind it, so the
    // write has ended before the device is reopened.
    await draft.read();
    device = await device.reopen();
    draft = draftOf(new NoteDrafts(device), note);
    const recovered = String((await draft.recover(stored))?.[0]?.insert ?? '').trim();
    // With 100 ms a letter and a delay of 800 ms, a write comes after each eighth letter. Of 15
    // letters typed in one round, the last 7 are not written yet; the check allows up to 9.
    expect(recovered.length).toBeGreaterThan(text.length - 10);
    // The next round types on from what came back, so a loss is not counted twice.
    text = recovered;
  }
});

test('a draft comes back until the note holds it, and then no more', async () => {
  const written: DeltaDocument = [
    { insert: '新', attributes: { color: '#ff0000', bold: true } },
    { insert: '\n' },
  ];
  const draft = draftOf(new NoteDrafts(device), note);
  await draft.write(written);
  const reopened = draftOf(new NoteDrafts(device), note);
  expect(await reopened.recover(stored)).toEqual(written);
  // `typed` has the same text but no attributes. That is another document, so the draft must stay.
  await reopened.discardIfSaved(typed);
  expect(await reopened.read()).toEqual(written);
  // The stored form changes the order of attributes.
  const saved: DeltaDocument = [
    { insert: '新', attributes: { bold: true, color: '#ff0000' } },
    { insert: '\n' },
  ];
  expect(await reopened.recover(saved)).toBeNull();
  // The draft differs from `stored`, so it would be offered again here if the line above had only
  // hidden it and not removed the file.
  expect(await reopened.recover(stored)).toBeNull();
});

test('a draft that waits to be written goes with the save of the same words', async () => {
  const draft = draftOf(new NoteDrafts(device), note);
  draft.writeSoon(() => typed);
  await draft.discardIfSaved(typed);
  // Well past the write delay: a timer that was still waiting would bring the draft back after the
  // save.
  device.clock.advance(5000);
  expect(await draft.read()).toBeNull();
});

test('words that were taken back before the save ended do not return', async () => {
  const draft = draftOf(new NoteDrafts(device), note);
  await draft.write([{ insert: '新的字\n' }]);
  draft.writeSoon(() => typed);
  // The disk still has the longer, older words. They are not compared, because the typed document
  // equals the saved one and becomes `latest`; otherwise the old file would differ from the note,
  // stay, and be offered at the next opening.
  await draft.discardIfSaved(typed);
  expect(await draftOf(new NoteDrafts(device), note).recover(typed)).toBeNull();
});

test('a draft with a wrong letter gives all other letters or is put aside', async () => {
  const written: DeltaDocument = [
    { insert: '买菜 milk', attributes: { bold: true } },
    { insert: '\n', attributes: { list: 'bullet' } },
    { insert: { image: 'https://a.com/b' } },
    { insert: 'and "花"\n' },
  ];
  const whole = new TextEncoder().encode(JSON.stringify({ version: 1, delta: written }));
  const text = deltaToPlainTextWithImagePlaceholder(written);
  const read = vi.spyOn(device.files, 'read');
  // Putting aside does nothing here but leave a call to count, since `read` gives the damaged
  // bytes whatever lies on the disk.
  const rename = vi.spyOn(device.files, 'rename').mockResolvedValue();
  // Flips each bit of the file in turn, so the damage hits the JSON syntax, the keys, the
  // attributes and the bytes of single letters.
  for (let place = 0; place < whole.length; place++) {
    for (const bit of [1, 2, 4, 8, 16, 32, 64, 128]) {
      const damaged = whole.map((byte, index) => (index === place ? byte ^ bit : byte));
      read.mockResolvedValue(damaged);
      rename.mockClear();
      const draft = await draftOf(new NoteDrafts(device), note).recover(stored);
      const recovered = draft && deltaToPlainTextWithImagePlaceholder(draft);
      const lost = recovered === null ? text.length : lettersThatDiffer(text, recovered);
      expect(rename.mock.calls.length > 0 || lost <= 1, new TextDecoder().decode(damaged)).toBe(true);
    }
  }
});

/**
 * Counts the letters of `text` between the longest common start and the common end. For "abc" and
 * "aXYc" these are 1 and 1, so one letter differs, even though two stand in its place; a damaged
 * letter of several bytes may decode to more than one character. The bound on `end` keeps a letter
 * from being counted from both sides.
 */
function lettersThatDiffer(text: string, other: string): number {
  let start = 0;
  while (start < text.length && text[start] === other[start]) start++;
  let end = 0;
  while (end < text.length - start && text.at(-1 - end) === other.at(-1 - end)) end++;
  return text.length - start - end;
}

// Another version, JSON that breaks off, no operations at all, and a last insert without its line
// break: each fails a different check in `documentOf` or `isWhole`.
test.each([
  '{"version":2,"delta":[{"insert":"新\\n"}]}',
  '{"version":1,"del',
  '{"version":1,"delta":[]}',
  '{"version":1,"delta":[{"insert":"新"}]}',
])('%s is put aside, not lost', async text => {
  const bytes = new TextEncoder().encode(text);
  await device.files.write('support', path, bytes);
  const drafts = new NoteDrafts(device);
  const draft = draftOf(drafts, note);
  expect(await draft.recover(stored)).toBeNull();
  // The first recovery moved the file away, so it is laid there again. The failed read left
  // `isKnown` false, and `write` therefore reads the file before it replaces it.
  await device.files.write('support', path, bytes);
  // The name of a file put aside ends in the time, so the second one needs a later time than the
  // first.
  device.clock.advance(1000);
  await draft.write(typed);
  expect(await draft.read()).toEqual(typed);
  const aside = (await device.files.list('support', 'note_drafts')).filter(name =>
    name.includes('.unreadable.'),
  );
  expect([aside.length, drafts.damaged.value.length]).toEqual([2, 2]);
});

test('drafts belong to an account, and its clean-up drops those that are saved', async () => {
  const drafts = new NoteDrafts(device);
  const other = new Note({ id: '43', content: '<p>旧</p>' });
  await draftOf(drafts, note, 7).write(stored);
  await draftOf(drafts, other, 7).write(typed);
  await draftOf(drafts, note, 8).write(stored);
  // Both notes hold the text of `stored`. The draft of 42 equals it and goes, that of 43 has other
  // words and stays, and account 8 keeps its own draft of 42.
  await cleanUpDrafts(drafts, [note, other], 7);
  expect(await drafts.noteIdsWithDrafts(7)).toEqual(new Set(['43']));
  expect(await drafts.noteIdsWithDrafts(8)).toEqual(new Set(['42']));
});
