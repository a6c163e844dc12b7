import CheckCircleRounded from '@mui/icons-material/CheckCircleRounded';
import EditOutlined from '@mui/icons-material/EditOutlined';
import Button from '@mui/material/Button';
import Checkbox from '@mui/material/Checkbox';
import { useContext } from 'react';
import { clockText, dateText } from '../../calendar_core/days/date_texts.ts';
import type { TrackerRecord } from '../../trackers/data/tracker_record.ts';
import { showTrackerRecordEditor } from '../../trackers/editor/show_tracker_record_editor.tsx';
import { SaveButton } from '../../ui_common/dialogs/save_button.tsx';
import type { Anchor } from '../../ui_common/menus/menu_place.ts';
import { RowButton } from '../../ui_common/rows/row_button.tsx';
import { ServicesContext } from '../../ui_common/state/services_context.tsx';
import { isTicked, withAllTicked, withTick } from '../items/ticked_items.ts';
import styles from './record_cards.module.css';
import {
  amountText,
  chosenDrafts,
  importRecordDrafts,
  type RecordDraftsCard,
  replaceDraft,
} from './record_drafts.ts';

interface RecordDraftCardProps {
  readonly card: RecordDraftsCard;
}

/** Records that the assistant proposes, to correct, to choose from and to keep. */
export function RecordDraftCard({ card }: RecordDraftCardProps) {
  const services = useContext(ServicesContext);
  const { content, isWorking } = card;
  const { text, records, isDone = false } = content;
  const { length: count } = chosenDrafts(content);
  return (
    <article>
      <strong className={styles.title}>{text}</strong>
      <ul className={styles.drafts}>
        {records.map(record => (
          <DraftRow key={record.id} card={card} record={record} />
        ))}
      </ul>
      <footer className={styles.footer}>
        {isDone ? (
          <span className={styles.done}>
            <CheckCircleRounded />
            已导入
          </span>
        ) : (
          <>
            <Button
              disabled={isWorking}
              onClick={() => card.change(withAllTicked({ ...card.content, items: records }))}
            >
              {count === records.length ? '取消全选' : '全选'}
            </Button>
            <SaveButton
              saving={isWorking}
              disabled={count === 0}
              onClick={() => void importRecordDrafts(services, card)}
            >
              {`导入 (${count})`}
            </SaveButton>
          </>
        )}
      </footer>
    </article>
  );
}

interface DraftRowProps extends RecordDraftCardProps {
  readonly record: TrackerRecord;
}

function DraftRow({ card, record }: DraftRowProps) {
  const services = useContext(ServicesContext);
  const { id, name, type, desc, unit, value, time } = record;
  const { isDone = false } = card.content;
  const isOpen = !isDone && !card.isWorking;
  const edit = (anchor: Anchor) => {
    const keep = (changed: TrackerRecord) => replaceDraft(card, id, changed);
    void showTrackerRecordEditor(services, { name, type, desc, unit, value, time, keep, anchor });
  };
  return (
    <li className={styles.draft}>
      {!isDone && (
        <Checkbox
          size="small"
          checked={isTicked(card.content, id)}
          disabled={!isOpen}
          onChange={() => card.change(withTick(card.content, id))}
          className={styles.box ?? ''}
          slotProps={{ input: { 'aria-label': `选择记录：${name}` } }}
        />
      )}
      <RowButton
        disabled={!isOpen}
        className={styles.texts ?? ''}
        onClick={event => edit(event.currentTarget)}
      >
        <span className={styles.name}>
          {name}
          {!isDone && <EditOutlined titleAccess="点击编辑记录" />}
        </span>
        <span className={styles.note}>{[type, desc].filter(Boolean).join(' · ')}</span>
        <span className={styles.note}>{`${dateText(time)} ${clockText(time)}`}</span>
      </RowButton>
      <span className={styles.amount}>{amountText(record)}</span>
    </li>
  );
}
