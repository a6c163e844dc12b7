import type { Device } from '../../platform/device.ts';
import { ViewState } from '../../ui_common/state/view_state.ts';

interface AiToolConnectionProps {
  /** The text that the user hands to the assistant. */
  readonly prompt: string;
  readonly clipboard: Device['clipboard'];
}

/** State of the card: how the last copy went. */
export class AiToolConnectionState extends ViewState<AiToolConnectionProps> {
  copyStatusText = '复制后粘贴到 AI 助手的对话中。';

  async copy(): Promise<void> {
    const { prompt, clipboard } = this.props;
    const isCopied = await clipboard.write({ text: prompt }).then(
      () => true,
      () => false,
    );
    this.update(() => {
      this.copyStatusText = isCopied
        ? '提示词已复制，可粘贴到 AI 助手的对话中。'
        : '复制失败，请重试或选中文本手动复制。';
    });
  }
}
