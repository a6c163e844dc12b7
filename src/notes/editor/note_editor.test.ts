/*
 * Runs NoteEditorState with real services on a test device, without rendering a page. Storage
 * failures are brought about by mocking both the saving of the note and the writing of files, so
 * that neither the note nor a draft can be kept. Since the editor starts opening its note on
 * construction and does not wait for it, each test waits for the phase "open" before it goes on.
 */
import { expect, test, vi } from 'vitest';
import { createTestDevice } from '../../../host/testing/test_device.ts';
import { startServices } from '../../app/start/fixtures/start_services.ts';
import type { DeltaDocument } from '../../richtext/delta/delta_document.ts';
import { answerConfirm } from '../../ui_common/dialogs/fixtures/answer_confirm.ts';
import { presenterKey } from '../../ui_common/dialogs/presenter.ts';
import { Note } from '../store/note.ts';
import { noteManagerKey } from '../store/note_manager.ts';
import { NoteEditorState } from './note_editor.ts';
import type { EditingSurface } from './surface/editing_surface.ts';

test('an editor that is closed while nothing can be stored does not let its words go', async () => {
  for (const method of ['info', 'error'] as const) vi.spyOn(console, method).mockReturnValue();
  await using device = await createTestDevice();
  const services = await startServices(device);
  const notes = services.get(noteManagerKey);
  const { id } = await notes.createNote(new Note({ title: '原文', content: '<p>原文</p>' }));
  const editor = new NoteEditorState({ services, noteId: id });
  const hide = editor.attach(() => {});
  await vi.waitFor(() => expect(editor.note.phase).toBe('open'));
  vi.spyOn(notes, 'saveNote').mockRejectedValue(new Error('full'));
  vi.spyOn(device.files, 'write').mockRejectedValue(new Error('full'));
  editor.note.edited([{ insert: '改过\n' }]);

  // This has to be set before hiding, because stop reads it to choose between letting the note go
  // and merely hiding it.
  editor.isGone = true;
  hide();
  const presenter = services.get(presenterKey);
  // Declining does not end the matter: letGo tries to release the note again, fails, and asks once
  // more. Confirming the second question copies the text and gives the note up.
  expect(await answerConfirm(presenter, false)).toContain('便签保存暂未完成');
  await answerConfirm(presenter);
  await vi.waitFor(() => expect(device.clipboard.content?.text).toContain('改过'));
  await vi.waitFor(() => expect(notes.editors.isOpen(id)).toBe(false));
});

test('a note whose words cannot be stored stays open when another one is chosen, and says so', async () => {
  for (const method of ['info', 'error'] as const) vi.spyOn(console, method).mockReturnValue();
  await using device = await createTestDevice();
  const services = await startServices(device);
  const notes = services.get(noteManagerKey);
  const { id } = await notes.createNote(new Note({ title: '原文', content: '<p>原文</p>' }));
  const { id: otherId } = await notes.createNote(new Note({ title: '另一条', content: '<p>另一条</p>' }));
  const onStays = vi.fn();
  const editor = new NoteEditorState({ services, noteId: id, onStays });
  const hide = editor.attach(() => {});
  await vi.waitFor(() => expect(editor.note.phase).toBe('open'));
  // Does what a change of props does: the new props are in place before propsChanged compares them
  // with the previous ones.
  const choose = (noteId: string) => {
    const previous = editor.props;
    editor.props = { ...previous, noteId };
    editor.propsChanged(previous);
  };
  const save = vi.spyOn(notes, 'saveNote').mockRejectedValue(new Error('full'));
  const write = vi.spyOn(device.files, 'write').mockRejectedValue(new Error('full'));
  editor.note.edited([{ insert: '改过\n' }]);
  choose(otherId);
  await vi.waitFor(() => expect(onStays).toHaveBeenCalledExactlyOnceWith(id));
  // Going back makes the props name the open note again. Without this, choosing the other note
  // below would be no change of noteId, and nothing would happen.
  choose(id);

  save.mockRestore();
  write.mockRestore();
  choose(otherId);
  await vi.waitFor(() => expect(editor.note.noteId).toBe(otherId));
  // The switch waits for finish, so the edited words are in the store by the time the other note
  // is open.
  expect(notes.getNoteById(id)?.plainText).toBe('改过');
  expect(onStays).toHaveBeenCalledOnce();
  hide();
});

test('a search that is open follows what another device has written', async () => {
  await using device = await createTestDevice();
  const services = await startServices(device);
  const notes = services.get(noteManagerKey);
  const { id } = await notes.createNote(new Note({ title: '奶', content: '<p>奶</p>' }));
  const editor = new NoteEditorState({ services, noteId: id });
  const hide = editor.attach(() => {});
  await vi.waitFor(() => expect(editor.note.phase).toBe('open'));
  // Has just the members this test needs. The search reads the document that show has put here.
  const surface: Partial<Record<keyof EditingSurface, unknown>> = {
    selection: { index: 0, length: 0 },
    styles: {},
    show: (document: DeltaDocument) => (surface.document = document),
    select: () => {},
    mark: () => {},
  };
  editor.attachSurface(surface as EditingSurface);
  editor.find.open();
  editor.find.search('奶');
  // Saving past the editor raises the revision of the store, which the editor follows; the change
  // of the note then runs the search again. In the new text the word stands at 2 and 4.
  await notes.saveNote(id, note => note.copyWith({ content: '<p>茶，奶，奶</p>' }));
  expect(editor.find.matches).toEqual([2, 4]);
  hide();
});
