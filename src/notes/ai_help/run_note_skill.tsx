import type { Services } from '../../app_state/services.ts';
import { CanceledException } from '../../base/async/canceled_exception.ts';
import { foundItemsReviewKey } from '../../events/operations/found_items_review.ts';
import { presenterKey } from '../../ui_common/dialogs/presenter.ts';
import { loadingOverlayKey } from '../../ui_common/feedback/loading_overlay.ts';
import { toastCenterKey } from '../../ui_common/feedback/toast_center.ts';
import type { NoteEditorState } from '../editor/note_editor.ts';
import { noteLength } from '../editor/note_length.ts';
import { failureText } from './note_answer.ts';
import { NoteResultPanel } from './note_result_panel.tsx';
import { type NoteSkill, todoSkill } from './note_skills.tsx';
import { SentNote } from './sent_note.ts';

/** Lets the assistant work on the open note. Resolves when the user has closed what came of it. */
export async function runNoteSkill(
  services: Services,
  editor: NoteEditorState,
  skill: NoteSkill,
): Promise<void> {
  // Comes before anything is sent, so an empty note costs no request.
  if (noteLength(editor.note.document) === 0) {
    services.get(toastCenterKey).showToast('先写点内容，我再帮你处理会更有用');
    return;
  }
  // Made before the first wait, because it keeps the text of this moment to compare with later.
  const sent = new SentNote(services, editor);
  await (skill === todoSkill ? reviewTodos(services, sent) : showRewritten(services, sent, skill));
}

async function showRewritten(services: Services, sent: SentNote, skill: NoteSkill): Promise<void> {
  const request = new AbortController();
  // Returns at once with an answer that is still empty. The sheet opens on it and shows it grow.
  const answer = sent.rewrite(skill.action, request.signal);
  await services
    .get(presenterKey)
    .showAdaptiveFormSheet(
      skill.title,
      close => <NoteResultPanel sent={sent} skill={skill} answer={answer} onClose={() => close(null)} />,
      { maxWidth: 560, filledHeight: 580, isTitleHidden: true },
    );
  // Reached when the sheet has closed. It ends a stream that is still running and changes nothing
  // for one that is finished.
  request.abort();
}

async function reviewTodos(services: Services, sent: SentNote): Promise<void> {
  const toasts = services.get(toastCenterKey);
  const request = new AbortController();
  try {
    const todos = await services.get(loadingOverlayKey).showWhile(
      'Corvi正在把可执行事项一条条拎出来...',
      () => sent.findTodos(request.signal),
      () => request.abort(),
    );
    if (!todos) toasts.showErrorToast('内容解析失败，请重试');
    else if (todos.length === 0) toasts.showToast('没找到可提取的待办事项，试着写得更具体一点');
    else await services.get(foundItemsReviewKey).reviewTodos(todos);
  } catch (error) {
    // A canceled request gets no message. Other errors are worded as they are in the result panel.
    if (!(error instanceof CanceledException)) toasts.showErrorToast(failureText(error));
  }
}
