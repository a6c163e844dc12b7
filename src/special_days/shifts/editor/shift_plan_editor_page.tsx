/*
 * Draws the form for one shift plan and passes what the user enters to a ShiftPlanFormState, which
 * holds the edited plan and its rules. The page creates that form once, redraws from it through
 * its revision, and hands it down to the cycle list, the custom days and the form bar. Pickers and
 * sheets are awaited first, and the form is called only when they bring an answer. The stored plan
 * changes only through save or delete, and the page closes itself only when one of these answers
 * true.
 */
import AddRounded from '@mui/icons-material/AddRounded';
import CheckRounded from '@mui/icons-material/CheckRounded';
import CloseRounded from '@mui/icons-material/CloseRounded';
import DeleteOutlineRounded from '@mui/icons-material/DeleteOutlineRounded';
import Button from '@mui/material/Button';
import TextField from '@mui/material/TextField';
import { type ReactNode, useContext, useEffect, useId, useState } from 'react';
import { deviceKey } from '../../../app_state/device_services.ts';
import type { DateTime } from '../../../base/time/date_time.ts';
import { compactDateKey } from '../../../calendar_core/days/calendar_dates.ts';
import { fullDayText } from '../../../calendar_core/days/date_texts.ts';
import { FormBar, FormFrame } from '../../../form_parts/form_frame/form_frame.tsx';
import { showDatePickerForStyle } from '../../../month_grid/pickers/show_date_picker_for_style.tsx';
import { presenterKey } from '../../../ui_common/dialogs/presenter.ts';
import type { Anchor } from '../../../ui_common/menus/menu_place.ts';
import { usePageFrame } from '../../../ui_common/pages/page_frame.tsx';
import { PageHeader } from '../../../ui_common/pages/page_header.tsx';
import { CvAppBarActionButton } from '../../../ui_common/rows/cv_app_bar_action_button.tsx';
import { RowButton } from '../../../ui_common/rows/row_button.tsx';
import { DropdownField } from '../../../ui_common/segments/dropdown_field.tsx';
import { ServicesContext } from '../../../ui_common/state/services_context.tsx';
import { useNotifier } from '../../../ui_common/state/use_notifier.tsx';
import { LabelChip } from '../../../ui_common/tags/label_chip.tsx';
import { showShiftChooser } from '../day/show_shift_chooser.tsx';
import { noShiftColor } from '../plan/shift_kind.ts';
import { CycleList } from './cycle_list.tsx';
import { formatShiftDateKey, ShiftPlanFormState } from './shift_plan_editor.ts';
import styles from './shift_plan_editor_page.module.css';
import { showShiftKindEditor } from './show_shift_kind_editor.tsx';

/** The form of a shift plan: when it is, which shifts take turns, and the days that have another one. */
export function ShiftPlanEditorPage({ input }: { readonly input: number | null }) {
  const services = useContext(ServicesContext);
  const presenter = services.get(presenterKey);
  const frame = usePageFrame();
  // The initializer runs on the first render only, so redraws keep the same form and its edits. A
  // different input on a mounted page would not replace it. Null becomes undefined because the
  // form takes a missing id as a new plan.
  const [form] = useState(() => new ShiftPlanFormState(services, input ?? undefined));
  useNotifier(form.revision);
  // Lets the form have its say through mayClose before the page is left. What beforeLeaving
  // returns goes to React as the cleanup of the effect.
  useEffect(() => frame.beforeLeaving(() => form.mayClose()), [frame, form]);
  const { plan, isNew } = form;

  // Leaves the page open on false, so that the edits stay at hand. Deleting, for one, answers
  // false when the user declines or the form is busy.
  async function closeAfter(work: Promise<boolean>): Promise<void> {
    if (await work) frame.close();
  }

  const save = () => closeAfter(form.save());

  async function addKind(): Promise<void> {
    const answer = await showShiftKindEditor(presenter, null);
    // The sheet offers deletion only for an existing kind, so the check for 'delete' mainly
    // narrows the type. The form gives the new kind its own id and index 0, which means it starts
    // outside the cycle.
    if (answer && answer !== 'delete') form.addKind(answer);
  }

  return (
    <div className={styles.page}>
      <PageHeader title={isNew ? '新建排班' : '编辑排班'}>
        {!isNew && (
          <CvAppBarActionButton
            icon={<DeleteOutlineRounded />}
            tooltip="删除"
            size={44}
            onClick={() => closeAfter(form.delete())}
          />
        )}
        <CvAppBarActionButton icon={<CheckRounded />} tooltip="保存" size={44} onClick={save} />
      </PageHeader>
      <div className={styles.form}>
        <FormFrame form={form} onSave={save}>
          <Section title="排班名称">
            <TextField
              fullWidth
              placeholder="输入排班名称"
              value={plan.name}
              onChange={event => form.setName(event.target.value)}
              slotProps={{ htmlInput: { 'aria-label': '排班名称', autoComplete: 'off' } }}
            />
          </Section>
          <Section title="日期范围">
            <DateRow label="开始日期" value={plan.start} onChange={start => form.setRange({ start })} />
            <DateRow label="结束日期" value={plan.end} onChange={end => form.setRange({ end })} />
            <p className={styles.note}>
              日期范围内会按循环班次依次轮换；自定义日期优先覆盖当天结果。调整日期范围后，范围外的自定义排班日期将会被自动清理。
            </p>
          </Section>
          <Section
            title="循环班次"
            action={
              <Button startIcon={<AddRounded />} onClick={addKind}>
                新建
              </Button>
            }
          >
            <CycleList form={form} />
          </Section>
          <CustomDays form={form} />
          <FormBar form={form} onSave={save} />
        </FormFrame>
      </div>
    </div>
  );
}

interface SectionProps {
  readonly title: string;
  readonly action?: ReactNode;
  readonly children: ReactNode;
}

function Section({ title, action, children }: SectionProps) {
  // Ties the section to its heading for screen readers. The id must differ per section, as several
  // of them stand on the page.
  const id = useId();
  return (
    <section aria-labelledby={id}>
      <div className={styles.head}>
        <h2 id={id}>{title}</h2>
        {action}
      </div>
      {children}
    </section>
  );
}

interface DateRowProps {
  readonly label: string;
  readonly value: DateTime | null;
  readonly onChange: (day: DateTime) => void;
}

function DateRow({ label, value, onChange }: DateRowProps) {
  const services = useContext(ServicesContext);
  const text = value ? fullDayText(value) : '未设置';

  async function pick(anchor: Anchor): Promise<void> {
    // The picker starts at the date already set, or at today when there is none.
    const start = value ?? services.get(deviceKey).clock.today;
    const day = await showDatePickerForStyle(services.get(presenterKey), start, anchor);
    // Closing the picker without a day keeps the old value, so a date that was set can be changed
    // here but not emptied.
    if (day) onChange(day);
  }

  return (
    <div className={styles.date}>
      <span>{label}</span>
      <DropdownField
        label={text}
        semanticLabel={`${label}，${text}`}
        onClick={event => pick(event.currentTarget)}
        height={40}
        fontSize={14}
      />
    </div>
  );
}

/**
 * Lists the days with a kind chosen by hand. The rows come from form.customDays, which hides days
 * outside a valid range but leaves them in the plan until it is saved. With 20250320 set, moving
 * the end from March 31 to March 15 hides that row, and moving it back before saving shows it
 * again.
 */
function CustomDays({ form }: { readonly form: ShiftPlanFormState }) {
  const services = useContext(ServicesContext);
  const presenter = services.get(presenterKey);
  const { workList, dateWorkMap } = form.plan;

  // Serves both a new day and an existing row, since setting a key that is already in the map
  // replaces its kind.
  async function choose(key: string, anchor: Anchor): Promise<void> {
    const choice = await showShiftChooser(presenter, {
      title: formatShiftDateKey(key),
      kinds: workList,
      chosenId: dateWorkMap.get(key) ?? null,
      skipMark: '不显示',
      resetLabel: '清除自定义班次',
      anchor,
    });
    // 'cycle' removes the entry, so the day follows the rotation again. A kind is stored by its id
    // alone, so later changes to its name or color show here too. Null and 'create' leave the day
    // as it is.
    if (choice === 'cycle') form.setCustomDay(key, null);
    else if (choice && choice !== 'create') form.setCustomDay(key, choice.id);
  }

  // Takes the element rather than the event, because React clears currentTarget once the handler
  // returns, and the anchor is needed again after the date picker.
  async function add(anchor: Anchor): Promise<void> {
    const day = await showDatePickerForStyle(presenter, services.get(deviceKey).clock.today, anchor);
    // The range is checked before the chooser opens, so the user picks no shift for a day that
    // would be refused. acceptsCustomDay itself tells the reason.
    if (day && form.acceptsCustomDay(day)) await choose(compactDateKey(day), anchor);
  }

  return (
    <Section
      title="自定义日期"
      action={
        <Button startIcon={<AddRounded />} onClick={event => add(event.currentTarget)}>
          添加
        </Button>
      }
    >
      {form.customDays.length === 0 && <p className={styles.none}>未添加自定义日期</p>}
      <ul className={styles.days}>
        {form.customDays.map(([key, kindId]) => {
          // An id without a kind in the list leaves this undefined, and the row then shows 未选择 in
          // noShiftColor. A kind with a blank name gets the same label but keeps its own color.
          const kind = workList.find(({ id }) => id === kindId);
          return (
            <li key={key}>
              <RowButton className={styles.day} onClick={event => choose(key, event.currentTarget)}>
                {formatShiftDateKey(key)}
                <LabelChip label={kind?.name.trim() || '未选择'} color={kind?.color ?? noShiftColor} />
              </RowButton>
              <CvAppBarActionButton
                icon={<CloseRounded />}
                tooltip="清除"
                className={styles.clear}
                onClick={() => form.setCustomDay(key, null)}
              />
            </li>
          );
        })}
      </ul>
    </Section>
  );
}
