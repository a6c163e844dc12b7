/*
 * Shows what was noted of one day as levels, symptoms and free text, with buttons to edit or
 * delete it. The record arrives ready from the page state, and the card keeps no state of its own.
 * Both buttons run under the busy guard of the page: editing is wrapped here, while clearDayRecord
 * enters the guard itself.
 */
import DeleteOutlineRounded from '@mui/icons-material/DeleteOutlineRounded';
import EditOutlined from '@mui/icons-material/EditOutlined';
import LocalFloristOutlined from '@mui/icons-material/LocalFloristOutlined';
import { useContext } from 'react';
import { monthDayText } from '../../../calendar_core/days/date_texts.ts';
import { CvAppBarActionButton } from '../../../ui_common/rows/cv_app_bar_action_button.tsx';
import { ServicesContext } from '../../../ui_common/state/services_context.tsx';
import type { CycleDayRecord } from '../../rules/cycle_day_record.ts';
import { symptomLabel } from '../../rules/cycle_levels.ts';
import type { CyclePageState } from '../cycle_page.ts';
import { openFeelingsEditor } from '../editor/open_cycle_editor.tsx';
import { CycleLevelGlyph } from '../look/cycle_level_glyph.tsx';
import { CycleSectionCard } from '../look/cycle_section_card.tsx';
import styles from './cycle_day_record_card.module.css';

interface CycleDayRecordCardProps {
  readonly page: CyclePageState;
  /**
   * Comes from `page.dayRecord`, so it belongs to the chosen day and has content.
   */
  readonly record: CycleDayRecord;
}

/** What was noted of the chosen day. */
export function CycleDayRecordCard({ page, record }: CycleDayRecordCardProps) {
  const services = useContext(ServicesContext);
  // The summary can be empty although the record has content; the last paragraph of the card then
  // stands in for it.
  const { date, symptoms, notes, summaryItems } = record;
  const title = `${monthDayText(date)}的小记`;
  // Uses the date of the record rather than the chosen day of the page, so the editor opens for
  // exactly what the card shows.
  const edit = () => openFeelingsEditor(services, date, record);
  // Summary items without a kind are skipped, as they have no glyph and no key. Symptoms and notes
  // are drawn from their own fields below, and each paragraph is left out when its field is empty.
  return (
    <CycleSectionCard aria-label={title} className={styles.card}>
      <header className={styles.header}>
        <span className={styles.tile}>
          <LocalFloristOutlined />
        </span>
        <h2>{title}</h2>
        <CvAppBarActionButton
          icon={<EditOutlined />}
          tooltip="编辑当天记录"
          size={44}
          onClick={() => page.guard.runCyclePageAction(edit)}
        />
        <CvAppBarActionButton
          icon={<DeleteOutlineRounded />}
          tooltip="删除当天记录"
          size={44}
          onClick={() => page.clearDayRecord(record)}
        />
      </header>
      <ul className={styles.levels}>
        {summaryItems.map(
          ({ kind, level, text }) =>
            kind && (
              <li key={kind}>
                <CycleLevelGlyph kind={kind} level={level} size={16} />
                {text}
              </li>
            ),
        )}
      </ul>
      {symptoms.length > 0 && <p className={styles.symptoms}>{symptoms.map(symptomLabel).join(' · ')}</p>}
      {notes !== '' && <p className={styles.notes}>{notes}</p>}
      {summaryItems.length === 0 && <p className={styles.symptoms}>这天保存了早期版本的扩展记录。</p>}
    </CycleSectionCard>
  );
}
