import { deviceKey } from '../../app_state/device_services.ts';
import { settingsPageKey } from '../../app_state/main_pages.ts';
import { pageOpenerKey } from '../../app_state/page_opener.ts';
import type { Services } from '../../app_state/services.ts';
import type { PickedFile } from '../../platform/files.ts';
import { presenterKey } from '../../ui_common/dialogs/presenter.ts';
import { toastCenterKey } from '../../ui_common/feedback/toast_center.ts';
import { ViewState } from '../../ui_common/state/view_state.ts';
import type { AiChatSession } from '../conversation/ai_chat_session.ts';
import type { AiChatMessage, AnswerLink } from '../conversation/messages.ts';
import { waitsForPress } from '../items/open_proposal.ts';
import { contentFeedbackMail } from './content_feedback.ts';
import { openNavigationLink } from './open_navigation_link.ts';

export interface PlannerPopoverProps {
  readonly services: Services;
  readonly chat: AiChatSession;
  readonly onClose: () => void;
}

/** The state of Corvi助手's panel. The conversation goes on without it. */
export class AIPlannerPopover extends ViewState<PlannerPopoverProps> {
  override start(): void {
    const { chat } = this.props;
    this.listen(chat.changes, () => this.update());
    this.listen(chat.inputText, () => this.update());
    this.listen(chat.attachments, () => this.update());
  }

  get chat(): AiChatSession {
    return this.props.chat;
  }

  get messages(): readonly AiChatMessage[] {
    return this.props.chat.messages;
  }

  get busy(): boolean {
    return this.props.chat.busy;
  }

  get inputText(): string {
    return this.props.chat.inputText.value;
  }

  set inputText(text: string) {
    this.props.chat.inputText.value = text;
  }

  /** Pictures that the next question takes along. */
  get attachments(): readonly PickedFile[] {
    return this.props.chat.attachments.value;
  }

  /** Whether there is something to send, now or when the answer has ended. */
  get hasInput(): boolean {
    return this.inputText.trim() !== '' || this.attachments.length > 0;
  }

  get canSubmit(): boolean {
    return !this.busy && this.hasInput;
  }

  /** Attaches a picture, which may still be being read. */
  async addImageFile(reading: Promise<PickedFile | null>): Promise<void> {
    const { services, chat } = this.props;
    try {
      const picture = await reading;
      if (picture) chat.attachments.value = [...chat.attachments.value, picture];
    } catch (error) {
      const reason = error instanceof Error ? error.message : '';
      services.get(toastCenterKey).showErrorToast(`选择图片失败：${reason}`);
    }
  }

  removeAttachment(picture: PickedFile): void {
    const { attachments } = this.props.chat;
    attachments.value = attachments.value.toSpliced(attachments.value.indexOf(picture), 1);
  }

  submit(): void {
    if (!this.canSubmit) return;
    const { inputText } = this;
    this.inputText = '';
    void this.props.chat.submit(inputText);
  }

  stopAnswer(): void {
    this.props.chat.stop();
  }

  /** Repeats a failed request, and leaves alone what is being written. */
  retry(message: AiChatMessage): void {
    void this.props.chat.retry(message);
  }

  /** Clears the conversation. While a card still waits for an answer, the user is asked first. */
  async clearConversation(): Promise<void> {
    const { services, chat } = this.props;
    const isClear =
      !chat.messages.some(({ content }) => waitsForPress(content)) ||
      (await services.get(presenterKey).showConfirmDialog({
        title: '清空对话？',
        message: '有卡片还没有确认，清空后就没有了。',
        confirmLabel: '清空',
        destructive: true,
      }));
    if (isClear) chat.clear();
  }

  openLink(link: AnswerLink): void {
    openNavigationLink(this.props.services, link);
  }

  openSmartSettings(): void {
    this.props.onClose();
    this.props.services.get(pageOpenerKey).open(settingsPageKey, 'smart');
  }

  /** The address for complaints. Whoever runs the app for others sets it. */
  get feedbackAddress(): string | undefined {
    return this.props.services.get(deviceKey).servers.feedbackEmail;
  }

  async sendContentFeedback(address: string): Promise<void> {
    const { services } = this.props;
    const { clipboard, links, ...device } = services.get(deviceKey);
    if (await links.open(contentFeedbackMail(address, device)).catch(() => false)) return;
    await clipboard.write({ text: address });
    services.get(toastCenterKey).showToast(`未找到邮件客户端，已复制邮箱 ${address}`, { owner: this });
  }
}
