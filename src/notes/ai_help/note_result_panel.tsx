/*
 * Draws what a skill makes of a note and lets the user copy it or put it in the note. The state
 * lives in the NoteAnswer, and the panel redraws as that notifies. Until there is a document,
 * Progress shows a spinner, the words so far or the failure, and both buttons stay disabled. A
 * successful replacement closes the panel.
 */
import ContentCopyRounded from '@mui/icons-material/ContentCopyRounded';
import ErrorOutlineRounded from '@mui/icons-material/ErrorOutlineRounded';
import SwapHorizRounded from '@mui/icons-material/SwapHorizRounded';
import Button from '@mui/material/Button';
import CircularProgress from '@mui/material/CircularProgress';
import { useContext } from 'react';
import { deltaToPlainTextWithImagePlaceholder } from '../../richtext/delta/delta_text.ts';
import { copyTextWithToast } from '../../ui_common/cards/copy_text_with_toast.ts';
import { DialogButtons } from '../../ui_common/dialogs/dialog_buttons.tsx';
import { SheetHeader } from '../../ui_common/dialogs/sheet_header.tsx';
import { ServicesContext } from '../../ui_common/state/services_context.tsx';
import { useNotifier } from '../../ui_common/state/use_notifier.tsx';
import { NoteReader } from '../editor/surface/note_reader.tsx';
import type { NoteAnswer } from './note_answer.ts';
import styles from './note_result_panel.module.css';
import type { NoteSkill } from './note_skills.tsx';
import type { SentNote } from './sent_note.ts';

interface NoteResultPanelProps {
  /**
   * Nothing else of SentNote is used, so a plain object with this one method will do.
   */
  readonly sent: Pick<SentNote, 'replaceWith'>;
  readonly skill: NoteSkill;
  readonly answer: NoteAnswer;
  readonly onClose: () => void;
}

export function NoteResultPanel({ sent, skill, answer, onClose }: NoteResultPanelProps) {
  const services = useContext(ServicesContext);
  const words = useNotifier(answer, () => answer.words);
  const isComing = useNotifier(answer, () => answer.isComing);
  // Has no subscription of its own. The answer sets document or failure before its last
  // notification, the same one at which isComing turns false.
  const { document } = answer;

  async function replace() {
    // When the note stays as it is, the panel stays open, so the answer can still be copied or
    // tried again.
    if (document && (await sent.replaceWith(document))) onClose();
  }

  // The header counts as busy only once there are words. Before that, the spinner below already
  // shows the wait.
  return (
    <>
      <SheetHeader {...skill} isBusy={isComing && words !== ''} onClose={onClose} />
      <div className={styles.answer}>
        {document ? <NoteReader document={document} /> : <Progress answer={answer} />}
      </div>
      <DialogButtons>
        <Button
          startIcon={<ContentCopyRounded />}
          disabled={!document}
          onClick={() =>
            document &&
            copyTextWithToast(services, deltaToPlainTextWithImagePlaceholder(document).trim(), {
              isGone: false,
            })
          }
        >
          复制文本
        </Button>
        <Button variant="contained" startIcon={<SwapHorizRounded />} disabled={!document} onClick={replace}>
          替换原文
        </Button>
      </DialogButtons>
    </>
  );
}

/**
 * Failure is looked at first: when a stream breaks off halfway, the message takes the place of the
 * words that had come.
 */
function Progress({ answer: { failure, words } }: { readonly answer: NoteAnswer }) {
  if (failure !== null) {
    return (
      <div role="alert" className={styles.failure}>
        <ErrorOutlineRounded />
        <strong>处理失败</strong>
        <p>{failure}</p>
      </div>
    );
  }
  // Words can still be empty after a piece has come: an opening fence such as ```html is stripped
  // and leaves nothing to show, so the spinner stays.
  return words === '' ? (
    <CircularProgress size={26} aria-label="正在生成" className={styles.waiting} />
  ) : (
    <div className={styles.growing}>
      <div>
        {words}
        <StreamingTextIndicator />
      </div>
    </div>
  );
}

/** Shows behind the words that more is on its way. */
function StreamingTextIndicator() {
  return <span className={styles.indicator} />;
}
