/*
 * Lists the periods of a term with a break after each but the last, under a switch for whether the
 * term has times at all. What is shown comes from `editor.fields`, and what the user does goes
 * back to the editor as a call. The section itself remembers just the number of periods it last
 * showed, to scroll when the list has grown.
 */
import AddRounded from '@mui/icons-material/AddRounded';
import Button from '@mui/material/Button';
import { useEffect, useRef } from 'react';
import { FormSection } from '../../form_parts/fields/form_section.tsx';
import { SettingsGroup } from '../../ui_common/rows/settings_group.tsx';
import { SettingsSwitchRow } from '../../ui_common/rows/settings_switch_row.tsx';
import { PeriodEditorRow } from './period_editor_row.tsx';
import { PeriodGapRow } from './period_gap_row.tsx';
import styles from './period_section.module.css';
import type { TermEditor } from './term_editor.ts';

interface PeriodSectionProps {
  readonly editor: TermEditor;
  readonly insertsPeriods: boolean | undefined;
}

/** The periods of a day, with the breaks between them. */
export function PeriodSection({ editor, insertsPeriods }: PeriodSectionProps) {
  const { periods, hasPeriodTimes } = editor.fields;
  const list = useRef<HTMLUListElement>(null);
  // A ref and not state, because noting the count must not cause another render.
  const shownCount = useRef(periods.length);

  useEffect(() => {
    // Renaming or retiming also gives a new list, but of the same length, and must not scroll the
    // page. The count is noted after removals too: from 5 to 4 and back to 5 counts as added.
    const isAdded = periods.length > shownCount.current;
    shownCount.current = periods.length;
    if (isAdded) list.current?.lastElementChild?.scrollIntoView({ block: 'nearest', behavior: 'smooth' });
  }, [periods]);

  return (
    <FormSection
      title="节次时间"
      action={
        <Button startIcon={<AddRounded />} onClick={() => editor.addPeriod()}>
          添加节次
        </Button>
      }
    >
      <SettingsGroup>
        <SettingsSwitchRow
          title="设置上课时间"
          subtitle={
            hasPeriodTimes ? '显示在日历中，提醒遵循学期设置' : '仅按节次排列，不显示在日历中或触发提醒'
          }
          value={hasPeriodTimes}
          onChange={isOn => editor.setPeriodTimesEnabled(isOn)}
        />
        <ul ref={list} className={styles.periods}>
          {periods.map((period, at) => {
            // Undefined for the last period, which gets no break after it. With times switched
            // off, the break is given an empty end and so shows no length, but it can still offer
            // to insert a period.
            const next = periods[at + 1];
            return (
              <li key={period.index}>
                <PeriodEditorRow
                  {...{ editor, period, hasPeriodTimes }}
                  number={at + 1}
                  isOnly={periods.length === 1}
                />
                {next && (
                  <PeriodGapRow
                    end={hasPeriodTimes ? period.end : ''}
                    start={next.start}
                    onInsert={insertsPeriods && (() => editor.insertPeriodAfter(period))}
                  />
                )}
              </li>
            );
          })}
        </ul>
      </SettingsGroup>
    </FormSection>
  );
}
