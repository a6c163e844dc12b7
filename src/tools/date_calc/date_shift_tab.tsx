/*
 * Draws the form for moving a date by an amount, and the card with its result. Both parts read one
 * DateShiftMode: a control reports its new value to the mode, which stores it, computes the result
 * again and leaves either a result, an error text or neither. The workday rule is the exception,
 * since it belongs to the parent: it goes up through onRuleChange and comes back in the rules
 * prop. Amounts stay the text that was typed, so a field can be empty while it is edited.
 */
import ArrowForwardRounded from '@mui/icons-material/ArrowForwardRounded';
import CalendarMonthOutlined from '@mui/icons-material/CalendarMonthOutlined';
import ContentCopyRounded from '@mui/icons-material/ContentCopyRounded';
import { useContext, useId } from 'react';
import { dateText } from '../../calendar_core/days/date_texts.ts';
import { weekdayLabel } from '../../calendar_core/days/weeks.ts';
import { CompactSwitch } from '../../ui_common/rows/compact_switch.tsx';
import { SettingsSwitchRow } from '../../ui_common/rows/settings_switch_row.tsx';
import { SegmentedButtonGroup } from '../../ui_common/segments/segmented_button_group.tsx';
import { ServicesContext } from '../../ui_common/state/services_context.tsx';
import { useViewState } from '../../ui_common/state/use_view_state.tsx';
import { AmountField } from './controls/amount_field.tsx';
import {
  CalcAction,
  CalcCard,
  CalcCardList,
  CalcDivider,
  CalcErrorCard,
  CalcHeader,
  LabelledControl,
  ResponsivePair,
} from './controls/calc_cards.tsx';
import { CaptionedDateField } from './controls/calc_date_field.tsx';
import { CalcDropdown, WorkdayRuleSelector } from './controls/calc_dropdown.tsx';
import type { WorkdayTabProps } from './date_difference_tab.tsx';
import { DateShiftMode, unitsBySize } from './date_shift_mode.ts';
import styles from './date_shift_tab.module.css';
import { lunarFullText } from './date_texts.ts';
import { openInCalendar } from './open_in_calendar.ts';
import texts from './result_texts.module.css';
import { dateRestPolicies, type ShiftUnit, shiftUnits } from './shift_date.ts';
import { unpublishedNote } from './workday_rules.ts';

/**
 * The values are those of the backward flag in the input, so false stands for moving to a later
 * date.
 */
const directions = [
  { value: false, label: '往后' },
  { value: true, label: '往前' },
];
/**
 * The segments follow the key order of shiftUnits, day first, while the combined fields follow
 * unitsBySize, year first. Object.entries widens the keys to string, hence the cast.
 */
const units = Object.entries(shiftUnits).map(([unit, label]) => ({ value: unit as ShiftUnit, label }));

/**
 * The workday switch is drawn only while days are counted, but byWorkdays keeps its value when it
 * is hidden. Going from days to months and back therefore brings the switch back as it was, and
 * the mode ignores the flag in between.
 */
export function DateShiftTab({ rules, onRuleChange }: WorkdayTabProps) {
  const services = useContext(ServicesContext);
  // The rules are handed on as a prop because the mode counts with them: its propsChanged computes
  // the shift again.
  const mode = useViewState(DateShiftMode, { services, rules });
  const { input } = mode;
  // Ties the label in the header to the switch beside it, with an id that stays unique if the tab
  // is drawn twice.
  const combinedId = useId();
  return (
    <CalcCardList>
      <CalcCard>
        <CalcHeader title="推算条件">
          <label htmlFor={combinedId} className={styles.combined}>
            组合推算
          </label>
          <CompactSwitch
            id={combinedId}
            value={input.combined}
            onChange={combined => mode.setCombined(combined)}
          />
        </CalcHeader>
        <ResponsivePair breakpoint={300} shares={[5, 3]}>
          <CaptionedDateField label="起始日" value={input.start} onChange={start => mode.change({ start })} />
          <LabelledControl label="推算方向">
            <SegmentedButtonGroup
              label="推算方向"
              value={input.backward}
              options={directions}
              onChange={backward => mode.change({ backward })}
              {...segments}
            />
          </LabelledControl>
        </ResponsivePair>
        {input.combined ? (
          <div className={styles.room}>
            <div className={styles.amounts}>
              {unitsBySize.map(unit => (
                <LabelledControl key={unit} label={shiftUnits[unit]}>
                  <AmountField
                    label={`推算${shiftUnits[unit]}数`}
                    value={input.combinedAmounts[unit]}
                    onChange={amount => mode.changeCombinedAmount(unit, amount)}
                  />
                </LabelledControl>
              ))}
            </div>
          </div>
        ) : (
          <ResponsivePair breakpoint={300} shares={[3, 5]}>
            <LabelledControl label="数量">
              <AmountField
                label="推算数量"
                value={input.singleAmount}
                onChange={singleAmount => mode.change({ singleAmount })}
              />
            </LabelledControl>
            <LabelledControl label="单位">
              <SegmentedButtonGroup
                label="单位"
                value={input.unit}
                options={units}
                onChange={unit => mode.change({ unit })}
                {...segments}
              />
            </LabelledControl>
          </ResponsivePair>
        )}
        <CalcDivider />
        <div>
          {mode.canCountWorkdays && (
            <SettingsSwitchRow
              title="按工作日计算"
              subtitle={input.combined ? '仅影响“天”，周按 7 个自然日计算' : '按当前工作日规则跳过休息日'}
              value={input.byWorkdays}
              onChange={byWorkdays => mode.change({ byWorkdays })}
            />
          )}
          <CalcDropdown
            label="遇休息日"
            value={input.policy}
            options={dateRestPolicies}
            onChange={policy => mode.change({ policy })}
          />
          <WorkdayRuleSelector rules={rules} onChange={onRuleChange} />
        </div>
      </CalcCard>
      <ShiftResultCard mode={mode} />
    </CalcCardList>
  );
}

/**
 * Shared by the direction and unit controls so that they look alike. It may stand below the
 * component because it is read only when that renders, after the module has been evaluated.
 */
const segments = { equalWidths: true, expand: true, height: 44 };

/**
 * Continuing from the result makes it the new start and keeps the amounts, so each press goes one
 * step further: 2025-01-31 plus 1 day gives 2025-02-01, then 2025-02-02.
 */
function ShiftResultCard({ mode }: { readonly mode: DateShiftMode }) {
  const services = useContext(ServicesContext);
  const { result, error, shiftNotes } = mode;
  // This has to come before the check for a result, because a failure leaves the result null too
  // and would otherwise show the prompt for an amount.
  if (error) return <CalcErrorCard message={error} />;
  // Without an error, the result is missing only while the single amount is empty. Empty combined
  // fields count as 0 and still give a result.
  if (!result) return <CalcCard>输入推算数量，即可查看结果</CalcCard>;
  const { date, isUnpublished } = result;
  // The note is added here and not in shiftNotes because the copied text also uses those, and
  // already carries this note within the full text of the rules.
  const notes = isUnpublished ? [...shiftNotes, unpublishedNote] : shiftNotes;
  return (
    <CalcCard highlighted>
      <CalcHeader title="推算结果">
        <CalcAction label="复制结果" icon={<ContentCopyRounded />} onClick={() => mode.copy()} />
        <CalcAction
          label="在日历中查看"
          icon={<CalendarMonthOutlined />}
          onClick={() => openInCalendar(services, date)}
        />
        <CalcAction
          label="以结果日期继续推算"
          icon={<ArrowForwardRounded />}
          onClick={() => mode.continueFromResult()}
        />
      </CalcHeader>
      <div aria-live="polite">
        <p className={texts.date}>{dateText(date)}</p>
        <p className={texts.line}>{`${weekdayLabel(date.weekday, '星期')} · ${lunarFullText(date)}`}</p>
      </div>
      <p className={texts.line}>{`实际相隔 ${mode.distance} 天 · 不计起始日`}</p>
      <CalcDivider />
      <p className={texts.line}>{mode.shiftDescription}</p>
      {notes.length > 0 && <p className={texts.note}>{notes.join('\n')}</p>}
    </CalcCard>
  );
}
