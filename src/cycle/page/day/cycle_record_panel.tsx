/*
 * Shows the chosen day, asks whether the period was on it, and opens the editors for feelings and
 * for period dates. What it shows is read from the page state: an answer goes to answerDay, which
 * shows it at once and clears its temporary copy when storing ends, so the control then follows
 * the records. The editors are opened through the busy guard.
 */
import WaterDropOutlined from '@mui/icons-material/WaterDropOutlined';
import Button from '@mui/material/Button';
import { useContext, useId } from 'react';
import { Hint } from '../../../ui_common/hints/hint.tsx';
import { SegmentedButtonGroup } from '../../../ui_common/segments/segmented_button_group.tsx';
import { ServicesContext } from '../../../ui_common/state/services_context.tsx';
import type { CyclePageState } from '../cycle_page.ts';
import { openFeelingsEditor, openPeriodEditor } from '../editor/open_cycle_editor.tsx';
import { CycleSectionCard } from '../look/cycle_section_card.tsx';
import styles from './cycle_record_panel.module.css';

/**
 * Only the yes answer is filled with the accent color; the no answer keeps the look of the group.
 */
const filled = { selectedColor: 'var(--cv-accent-fill)', selectedForeground: 'var(--cv-on-accent-fill)' };
/**
 * The values match `page.answer`. When that is null, neither option is selected, which is how an
 * unanswered day appears.
 */
const answers = [
  { value: true, label: '是', tooltip: '这一天来月经了', ...filled },
  { value: false, label: '否', tooltip: '这一天没有来月经' },
];

/** The chosen day, and whether the period was on it. */
export function CycleRecordPanel({ page }: { readonly page: CyclePageState }) {
  const services = useContext(ServicesContext);
  const questionId = useId();
  const { guard, selectedDay, isFuture, dayRecord, period } = page;
  // Without a record this is null and the editor starts a new one; the button label changes along
  // with it.
  const editFeelings = () => openFeelingsEditor(services, selectedDay, dayRecord);
  // `period` is the one that covers the chosen day. Null opens the editor for adding a period from
  // that day.
  const editDates = () => openPeriodEditor(services, selectedDay, period);
  // On a future day both buttons and the answers are disabled and the hint is empty, so nothing
  // can be entered ahead of time.
  return (
    <CycleSectionCard aria-label="当天记录">
      <header className={styles.header}>
        <div className={styles.day}>
          <h2>
            {page.title}
            {selectedDay.isSameDay(page.today) && ' · 今天'}
          </h2>
          <p>{page.dateContext}</p>
        </div>
        <Button disabled={isFuture} onClick={() => guard.runCyclePageAction(editFeelings)}>
          {dayRecord ? '编辑感受' : '记录感受'}
        </Button>
      </header>
      <div className={styles.question}>
        <h3 id={questionId}>
          <WaterDropOutlined />
          这一天来月经了吗？
        </h3>
        <div className={styles.answers}>
          <SegmentedButtonGroup<boolean | null>
            label="这一天来月经了吗？"
            value={page.answer}
            options={answers}
            onChange={answer => answer !== null && page.answerDay(answer)}
            enabled={!isFuture}
            height={36}
            fontSize={15}
            equalWidths
            minSegmentWidth={56}
          />
        </div>
      </div>
      <footer className={styles.footer}>
        <p role="status">{page.status}</p>
        <Hint title={isFuture ? '' : period ? '修改这次经期' : '记录经期起止日期'} describeChild>
          <Button size="small" disabled={isFuture} onClick={() => guard.runCyclePageAction(editDates)}>
            {period ? '修改日期' : '补记经期'}
          </Button>
        </Hint>
      </footer>
    </CycleSectionCard>
  );
}
