/*
 * Exports notes as text against started services and a test device, then reads the result from the
 * clipboard and the toasts. The sheet is mocked to answer true, so the text is copied without
 * anything being drawn. The last test needs none of this and calls noteExportText directly.
 */
import { expect, onTestFinished, test, vi } from 'vitest';
import { createTestDevice } from '../../../host/testing/test_device.ts';
import { startServices } from '../../app/start/fixtures/start_services.ts';
import { presenterKey } from '../../ui_common/dialogs/presenter.ts';
import { toastCenterKey } from '../../ui_common/feedback/toast_center.ts';
import { identityProofKey } from '../../ui_common/identity/identity_proof.ts';
import { OpenNote } from '../editor/open_note.ts';
import { Note } from '../store/note.ts';
import { noteManagerKey } from '../store/note_manager.ts';
import { showNoteExport } from './export_note.tsx';
import { noteExportText } from './note_export_text.ts';

/**
 * Opening the editor is left to the test as a function, because an open note and a closed one take
 * different paths through the export.
 */
async function storeNote(fields: ConstructorParameters<typeof Note>[0]) {
  vi.spyOn(console, 'info').mockReturnValue();
  const device = await createTestDevice();
  onTestFinished(() => device.dispose());
  const services = await startServices(device);
  const notes = services.get(noteManagerKey);
  const { id } = await notes.createNote(new Note(fields));
  vi.spyOn(services.get(presenterKey), 'showAdaptiveFormSheet').mockResolvedValue(true);
  const openEditor = async () => {
    const note = new OpenNote(id, { notes, clock: device.clock, toasts: services.get(toastCenterKey) });
    await note.open();
    return note;
  };
  return { device, services, id, openEditor };
}

// The edit is still unsaved when the export starts. It is copied because noteToExport flushes the
// editors before it reads the note. The title has to follow the text too, or 周会 would stand above
// it as a heading.
test('the words that were just typed are in the text', async () => {
  const { device, services, id, openEditor } = await storeNote({ title: '周会', content: '<p>周会</p>' });
  (await openEditor()).edited([{ insert: '周会纪要\n' }]);
  await showNoteExport(services, id, 'markdown');
  expect(device.clipboard.content?.text).toBe('周会纪要');
  expect(services.get(toastCenterKey).toast.value?.text).toBe('Markdown 已复制');
});

// The proof is refused, so the first export ends before anything is copied. Once an editor has the
// note open, the question is skipped: the count of calls stays at 1 while the text arrives.
test('a locked note is shown to its owner only, who has proved it by opening it', async () => {
  const { device, services, id, openEditor } = await storeNote({ content: '<p>密码</p>', isLock: true });
  const ask = vi.fn(async () => false);
  services.provide(identityProofKey, { canAuthenticate: async () => true, authenticateToOpenNote: ask });
  await showNoteExport(services, id, 'plainText');
  expect([ask.mock.calls.length, device.clipboard.content?.text]).toEqual([1, undefined]);
  await openEditor();
  await showNoteExport(services, id, 'plainText');
  expect([ask.mock.calls.length, device.clipboard.content?.text]).toEqual([1, '密码']);
});

// A title equal to the one made from the content is left out. In the last row sixty characters
// give a title cut to fifty and three dots, so only the full text remains.
test.each([
  ['周会', '', '# 周会'],
  ['周会', '<p>议题</p>', '# 周会\n\n议题'],
  ['无标题', '<p></p>', ''],
  [`${'长'.repeat(50)}...`, `<p>${'长'.repeat(60)}</p>`, '长'.repeat(60)],
])('the title %s above the text %s', (title, content, text) => {
  expect(noteExportText({ title, content }, 'markdown')).toBe(text);
});
