/*
 * Checks how an answer is read and when it may replace the note's text. The first two tests feed
 * NoteAnswer from small generators and need no services. The last one runs SentNote against a test
 * device, scripted skills and an editor with a hand-made surface, and its steps build on each
 * other: the first replacement is the change that the second one runs into.
 */
import { expect, test, vi } from 'vitest';
import { createTestDevice } from '../../../host/testing/test_device.ts';
import { ScriptedSkills } from '../../ai/conversation/fixtures/scripted_skills.ts';
import { SkillError } from '../../ai_client/skill_error.ts';
import { skillsKey } from '../../ai_client/skills.ts';
import { startServices } from '../../app/start/fixtures/start_services.ts';
import { Services } from '../../app_state/services.ts';
import type { DeltaDocument } from '../../richtext/delta/delta_document.ts';
import { deltaToNoteHtml } from '../../richtext/delta/delta_to_html.ts';
import { answerConfirm } from '../../ui_common/dialogs/fixtures/answer_confirm.ts';
import { presenterKey } from '../../ui_common/dialogs/presenter.ts';
import { toastCenterKey } from '../../ui_common/feedback/toast_center.ts';
import { NoteEditorState } from '../editor/note_editor.ts';
import type { EditingSurface } from '../editor/surface/editing_surface.ts';
import { Note } from '../store/note.ts';
import { noteManagerKey } from '../store/note_manager.ts';
import { NoteAnswer } from './note_answer.ts';
import { SentNote } from './sent_note.ts';

const picture = (name: string) => ({ insert: { image: `https://a.cn/${name}.png` } });
/**
 * Slashes are written as entities because deltaToNoteHtml writes them so, and the result is
 * compared as a string.
 */
const tag = (name: string) => `<img src="https:&#47;&#47;a.cn&#47;${name}.png" alt="">`;

// Each row has what the service says or throws, then the resulting HTML or the failure. In the
// third row 一 and 二 were sent, but the answer holds 二 and spy: 二 stays in its place, spy is
// dropped, and 一 is added at the end in a paragraph of its own.
test.each([
  ['好的：\n```html\n<p>牛奶<b>两箱</b></p>\n```', '<p>牛奶<strong>两箱</strong></p>'],
  ['牛奶 < 两箱\n鸡蛋', '<p>牛奶 &lt; 两箱</p><p>鸡蛋</p>'],
  [`<p>一${tag('二')}</p><p>${tag('spy')}二</p>`, `<p>一${tag('二')}</p><p>二</p><p>${tag('一')}</p>`],
  ['<p> </p>', '未生成有效内容，请稍后再试'],
  [new SkillError('network'), '网络异常，请检查连接后重试'],
  [new SkillError('refused', '操作过于频繁，请稍后再试'), '操作过于频繁，请稍后再试'],
])('%s', async (said, expected) => {
  // Pictures are sent for the picture row alone. In the other rows they would be appended to the
  // result as lost ones.
  const sent = said instanceof Error || !said.includes('img') ? [] : [picture('一'), picture('二')];
  const answer = new NoteAnswer([...sent, { insert: '\n' }]);
  await answer.read(
    (async function* () {
      if (said instanceof Error) throw said;
      yield said;
    })(),
  );
  expect(answer.failure ?? deltaToNoteHtml(answer.document ?? [])).toBe(expected);
});

test('an answer shows its words while it comes', async () => {
  const answer = new NoteAnswer([]);
  const shown: string[] = [];
  answer.listen(() => shown.push(answer.words));
  await answer.read(
    (async function* () {
      yield '<h2>采购</h2><p>牛奶 &lt;两箱';
      // Breaks off inside a tag. The unfinished end must not show up among the words.
      yield '</p><ul><li>鸡蛋</l';
    })(),
  );
  // The words are cut off here because read notifies once more at its end, with the same words.
  expect(shown.slice(0, 2)).toEqual(['采购\n牛奶 <两箱', '采购\n牛奶 <两箱\n鸡蛋']);
});

test('an answer takes the place of the text that was sent, and of no other', async () => {
  vi.spyOn(console, 'info').mockReturnValue();
  await using device = await createTestDevice();
  const skills = new ScriptedSkills();
  const services = new Services(await startServices(device)).provide(skillsKey, skills);
  const notes = services.get(noteManagerKey);
  const { id } = await notes.createNote(new Note({ title: '采购', content: '<p>牛奶</p>' }));
  const editor = new NoteEditorState({ services, noteId: id });
  const hide = editor.attach(() => {});
  // SentNote takes the note and its document when it is made, so the note has to be open first.
  await vi.waitFor(() => expect(editor.note.phase).toBe('open'));
  // Passes the new text to the open note, which is how it gets to the store below.
  const replace = vi.fn((document: DeltaDocument) => {
    editor.note.edited(document);
    return true;
  });
  const surface = {
    selection: { index: 0, length: 0 },
    styles: {},
    show: (document: DeltaDocument) => document,
  };
  editor.attachSurface({ ...surface, replace } as Partial<EditingSurface> as EditingSurface);
  const send = () => new SentNote(services, editor);
  const milk = [{ insert: '牛奶两箱\n' }];

  const sent = send();
  const stop = new AbortController();
  sent.rewrite('polish', stop.signal);
  const content = '【当前输入】\n<p>牛奶</p>';
  expect(skills.last.body).toMatchObject({ action: 'polish', title: '采购', content, contentType: 'html' });
  stop.abort();
  expect(skills.last.isStopped).toBe(true);

  expect(await sent.replaceWith(milk)).toBe(true);
  await vi.waitFor(() => expect(notes.getNoteById(id)?.plainText).toBe('牛奶两箱'));

  // The text has been changed by now.
  const late = sent.replaceWith([{ insert: '面包\n' }]);
  // The first replacement made the note differ from what was sent, so replaceWith asks first. The
  // refusal ends it before the editor is touched.
  await answerConfirm(services.get(presenterKey), false);
  expect(await late).toBe(false);

  const last = send();
  await notes.deleteNote(id);
  expect(await last.replaceWith(milk)).toBe(false);
  expect(services.get(toastCenterKey).toast.value?.text).toBe('替换失败：这条便签已关闭或删除');
  // Of three calls to replaceWith, the first alone got as far as the surface.
  expect(replace).toHaveBeenCalledOnce();
  hide();
});
