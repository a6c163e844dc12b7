import ArrowUpwardRounded from '@mui/icons-material/ArrowUpwardRounded';
import ImageOutlined from '@mui/icons-material/ImageOutlined';
import MicNoneRounded from '@mui/icons-material/MicNoneRounded';
import PhotoCameraOutlined from '@mui/icons-material/PhotoCameraOutlined';
import StopRounded from '@mui/icons-material/StopRounded';
import type { RefObject } from 'react';
import { GrowingField } from '../../form_parts/fields/growing_field.tsx';
import { isEnter } from '../../ui_common/keyboard/enter_key.ts';
import { useCompactScreen } from '../../ui_common/look/use_screen.tsx';
import { CvAppBarActionButton } from '../../ui_common/rows/cv_app_bar_action_button.tsx';
import styles from './planner_input_bar.module.css';

interface PlannerInputBarProps {
  readonly field: RefObject<HTMLTextAreaElement | null>;
  readonly text: string;
  readonly onChange: (text: string) => void;
  /** Whether there is something to send, typed or attached. */
  readonly hasInput: boolean;
  readonly busy: boolean;
  readonly onSpeak: (() => void) | undefined;
  readonly onPickPicture: (() => void) | undefined;
  readonly onPastePicture: ((file: File) => void) | undefined;
  readonly onSubmit: () => void;
  readonly onStop: () => void;
}

/**
 * The field and buttons of the assistant. Enter begins a new line, so nothing is sent by accident; Ctrl+Enter sends, as
 * it saves a form.
 */
export function PlannerInputBar({
  field,
  text,
  onChange,
  hasInput,
  busy,
  onSpeak,
  onPickPicture,
  onPastePicture,
  onSubmit,
  onStop,
}: PlannerInputBarProps) {
  const isCompact = useCompactScreen();
  return (
    <div className={styles.bar}>
      {onSpeak && (
        <CvAppBarActionButton
          icon={<MicNoneRounded />}
          tooltip="语音输入"
          size={44}
          iconSize={22}
          onClick={onSpeak}
        />
      )}
      <GrowingField
        ref={field}
        value={text}
        placeholder="输入任何问题"
        aria-label="输入任何问题"
        className={styles.field}
        onChange={event => onChange(event.target.value)}
        onKeyDown={event => {
          if (!isEnter(event) || !(event.ctrlKey || event.metaKey)) return;
          event.preventDefault();
          if (hasInput && !busy) onSubmit();
        }}
        onPaste={event => {
          const picture = Array.from(event.clipboardData.files).find(({ type }) => type.startsWith('image/'));
          // Programs that copy texts add a picture of them.
          if (!onPastePicture || !picture || event.clipboardData.types.includes('text/plain')) return;
          event.preventDefault();
          onPastePicture(picture);
        }}
      />
      {onPickPicture && (
        <CvAppBarActionButton
          icon={isCompact ? <PhotoCameraOutlined /> : <ImageOutlined />}
          tooltip="图片"
          size={44}
          iconSize={22}
          onClick={onPickPicture}
        />
      )}
      {(busy || hasInput) && (
        // One button for both, so that it keeps the focus.
        <CvAppBarActionButton
          icon={busy ? <StopRounded /> : <ArrowUpwardRounded />}
          tooltip={busy ? '停止' : '发送'}
          keys={busy ? undefined : 'Ctrl+Enter'}
          size={44}
          iconSize={22}
          className={styles.send}
          onClick={event => {
            // The second press of a double click would stop what the first one has asked.
            if (event.detail < 2) (busy ? onStop : onSubmit)();
          }}
        />
      )}
    </div>
  );
}
