import ContentCopyRounded from '@mui/icons-material/ContentCopyRounded';
import EventAvailableRounded from '@mui/icons-material/EventAvailableRounded';
import Button from '@mui/material/Button';
import CircularProgress from '@mui/material/CircularProgress';
import { SheetHeader } from '../../ui_common/dialogs/sheet_header.tsx';
import { AnswerMarkdown } from '../../ui_common/markdown/answer_markdown.tsx';
import { useEndInSight } from '../../ui_common/scroll/use_end_in_sight.tsx';
import { useViewState } from '../../ui_common/state/use_view_state.tsx';
import styles from './ai_record_insight_sheet.module.css';
import { AiRecordInsightSheetState, type RecordInsightProps } from './ai_record_insight_sheet.ts';
import type { TrackerAiSkillInfo } from './tracker_ai_skills.tsx';

interface AiRecordInsightSheetProps extends RecordInsightProps {
  readonly info: TrackerAiSkillInfo;
  readonly onClose: () => void;
}

export function AiRecordInsightSheet({ info, onClose, ...props }: AiRecordInsightSheetProps) {
  const sheet = useViewState(AiRecordInsightSheetState, props);
  const { text, isDone, hasFailed, reason } = sheet;
  const scroller = useEndInSight(null);
  return (
    <div className={styles.sheet}>
      <SheetHeader
        title={info.label}
        icon={info.icon}
        color={info.color}
        isBusy={text !== '' && !isDone}
        onClose={onClose}
      />
      <section
        ref={scroller}
        aria-label={info.label}
        aria-busy={!isDone}
        // biome-ignore lint/a11y/noNoninteractiveTabindex: so that the keyboard can scroll it.
        tabIndex={0}
        className={styles.answer}
      >
        <div>
          {text === '' && !isDone && (
            <CircularProgress size={28} className={styles.waiting} aria-label="正在生成" />
          )}
          {text !== '' && <AnswerMarkdown text={text} isGrowing={!isDone} isLarge />}
          {hasFailed && (
            <p role="alert" className={styles.failure}>
              AI 生成失败，请稍后重试
              {reason !== '' && <small>{reason}</small>}
            </p>
          )}
        </div>
      </section>
      <div className={styles.buttons}>
        <Button
          variant="outlined"
          startIcon={<ContentCopyRounded />}
          disabled={text === ''}
          onClick={() => sheet.copy()}
        >
          复制文本
        </Button>
        {info.skill === 'nextPredict' && isDone && (
          <Button
            variant="contained"
            startIcon={<EventAvailableRounded />}
            onClick={() => sheet.createReminder()}
          >
            创建提醒
          </Button>
        )}
      </div>
    </div>
  );
}
