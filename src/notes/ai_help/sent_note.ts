import { AiServiceClient } from '../../ai_client/ai_service_client.ts';
import { describeTodayForAi } from '../../ai_client/describe_today.ts';
import { extractJsonBlock } from '../../ai_client/extract_json_block.ts';
import type { SkillBody } from '../../ai_client/skills.ts';
import { deviceKey } from '../../app_state/device_services.ts';
import type { Services } from '../../app_state/services.ts';
import type { TodoItem } from '../../events/model/todo_item.ts';
import { todosFromAnswer } from '../../events/operations/todos_from_answer.ts';
import type { DeltaDocument } from '../../richtext/delta/delta_document.ts';
import { deltaToNoteHtml } from '../../richtext/delta/delta_to_html.ts';
import { presenterKey } from '../../ui_common/dialogs/presenter.ts';
import { toastCenterKey } from '../../ui_common/feedback/toast_center.ts';
import type { NoteEditorState } from '../editor/note_editor.ts';
import { longestNote } from '../editor/note_length.ts';
import type { OpenNote } from '../editor/open_note.ts';
import { isSameDocument } from '../store/note_draft_file.ts';
import { NoteAnswer } from './note_answer.ts';

/** An open note as it was sent to the assistant. When the answer comes, the note may have other words, or be gone. */
export class SentNote {
  private readonly note: OpenNote;
  private readonly document: DeltaDocument;

  constructor(
    private readonly services: Services,
    private readonly editor: NoteEditorState,
  ) {
    this.note = editor.note;
    this.document = this.note.document;
  }

  /** Asks for a new text, which comes bit by bit. */
  rewrite(action: string, signal: AbortSignal): NoteAnswer {
    const answer = new NoteAnswer(this.document);
    const body = { ...this.body, action, outputFormat: 'html' };
    void answer.read(AiServiceClient.of(this.services).stream('process-text', body, signal));
    return answer;
  }

  /** Asks for the todos in the note. Null for an answer that cannot be read. */
  async findTodos(signal: AbortSignal): Promise<readonly TodoItem[] | null> {
    const answer = await AiServiceClient.of(this.services).request('extract-todos', this.body, signal);
    try {
      return todosFromAnswer(JSON.parse(extractJsonBlock(answer)));
    } catch {
      return null;
    }
  }

  /**
   * Puts the text in the place of the note's. False when the note stays as it is, which the user has been told or has
   * chosen.
   */
  async replaceWith(document: DeltaDocument): Promise<boolean> {
    const { editor, note } = this;
    const toasts = this.services.get(toastCenterKey);
    const isChanged = !isSameDocument(note.document, this.document);
    if (isChanged && !(await this.mayReplaceChanges())) return false;
    if (editor.isGone || editor.note !== note || note.phase !== 'open') {
      toasts.showErrorToast('替换失败：这条便签已关闭或删除');
      return false;
    }
    if (!editor.replaceText(document)) {
      toasts.showWarningToast(`内容超出字数限制（${longestNote} 字），操作已取消`);
      return false;
    }
    toasts.showToast('已替换正文内容，正在自动保存');
    return true;
  }

  private mayReplaceChanges(): Promise<boolean> {
    return this.services.get(presenterKey).showConfirmDialog({
      title: '仍要替换原文？',
      message: '这条便签在处理期间有改动，替换后可以用“撤销”找回。',
      confirmLabel: '替换',
    });
  }

  private get body(): SkillBody {
    const title = this.note.note?.title.trim();
    return {
      localTime: describeTodayForAi(this.services.get(deviceKey).clock.now),
      content: `【当前输入】\n${deltaToNoteHtml(this.document)}`,
      contentType: 'html',
      ...(title && { title }),
    };
  }
}
