/*
 * Shows two dropdowns, one for the first and one for the last period of a lesson. It keeps no
 * state: what is shown comes from the given value, and each choice hands a whole new range to the
 * caller, who has to pass it back in.
 */
import type { MenuSection } from '../../ui_common/menus/menu_section.ts';
import { DropdownField } from '../../ui_common/segments/dropdown_field.tsx';
import { type PeriodRange, periodsFrom } from '../data/period_range.ts';
import type { PeriodTime, Timetable } from '../data/timetable.ts';
import { periodRangeLabel } from './lesson_texts.ts';
import styles from './period_range_field.module.css';

interface PeriodRangeFieldProps {
  /** What a screen reader says. */
  readonly label: string;
  readonly term: Timetable;
  readonly value: PeriodRange;
  /** The dash between the times of a period. */
  readonly dash: '–' | '—';
  readonly onChange: (value: PeriodRange) => void;
}

/** Chooses from which period to which a lesson lasts. Another first period leaves it as long as it is. */
export function PeriodRangeField({ label, term, value, dash, onChange }: PeriodRangeFieldProps) {
  const { periods } = term;
  // A number that the term does not have is shown as the term's last period. With periods 1 to 10,
  // a value of 11 to 12 is shown as 10 to 10. In a term without periods the number itself stands.
  const shown = (number: number) => periods.find(({ index }) => index === number) ?? periods.at(-1);
  const first = shown(value.startPeriod)?.index ?? value.startPeriod;
  const last = shown(value.endPeriod)?.index ?? value.endPeriod;
  const nameOf = (number: number) => periodRangeLabel(term, number, number);
  const sectionsOf = (offered: readonly PeriodTime[], chosen: number): readonly MenuSection<number>[] => [
    {
      entries: offered.map(({ index, hasTimes, start, end }) => ({
        value: index,
        label: hasTimes ? `${nameOf(index)} · ${start}${dash}${end}` : nameOf(index),
        selected: index === chosen,
      })),
    },
  ];
  // Both handlers build on the periods shown, not on the raw value, so a choice never brings back
  // a number that the term lacks. The second list begins at the first period shown, which keeps
  // the end from coming before the start.
  return (
    <span className={styles.range}>
      <DropdownField
        label={`从${nameOf(first)}`}
        semanticLabel={`${label}：从${nameOf(first)}`}
        choices={sectionsOf(periods, first)}
        menuWidth={250}
        height={40}
        onChange={period => onChange(periodsFrom(term, { startPeriod: first, endPeriod: last }, period))}
      />
      <DropdownField
        label={`到${nameOf(last)}`}
        semanticLabel={`${label}：到${nameOf(last)}`}
        choices={sectionsOf(periods.slice(periods.findIndex(({ index }) => index === first)), last)}
        menuWidth={250}
        height={40}
        onChange={period => onChange({ startPeriod: first, endPeriod: period })}
      />
    </span>
  );
}
