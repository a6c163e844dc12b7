/*
 * Draws the form of one record from a TrackerRecordFormState, which holds the values, the checks
 * and the saving. The parts read that object while rendering and change it through setTexts,
 * setTime, choose and takeTemplate. It is changed in place, so TrackerRecordForm listens to its
 * revision and renders the parts again. Enter in a one-line field of value, unit or type, the
 * frame and the bar all lead to the same save, which calls onSaved after a success.
 */
import CategoryOutlined from '@mui/icons-material/CategoryOutlined';
import CheckCircleOutlineRounded from '@mui/icons-material/CheckCircleOutlineRounded';
import DeleteOutlineRounded from '@mui/icons-material/DeleteOutlineRounded';
import HistoryRounded from '@mui/icons-material/HistoryRounded';
import LabelOutlined from '@mui/icons-material/LabelOutlined';
import LabelRounded from '@mui/icons-material/LabelRounded';
import NumbersRounded from '@mui/icons-material/NumbersRounded';
import ScheduleOutlined from '@mui/icons-material/ScheduleOutlined';
import StraightenRounded from '@mui/icons-material/StraightenRounded';
import Button from '@mui/material/Button';
import { type KeyboardEvent, useContext, useId, useRef } from 'react';
import { Chip, TimeChip } from '../../form_parts/date_section/date_chips.tsx';
import { DescriptionRow } from '../../form_parts/fields/description_row.tsx';
import { FieldError } from '../../form_parts/fields/field_error.tsx';
import { TextRow } from '../../form_parts/fields/text_row.tsx';
import { FormBar, FormFrame } from '../../form_parts/form_frame/form_frame.tsx';
import { recordGroupsKey } from '../../groups/store/entity_group_store.ts';
import { showDatePickerForStyle } from '../../month_grid/pickers/show_date_picker_for_style.tsx';
import { presenterKey } from '../../ui_common/dialogs/presenter.ts';
import { Hint } from '../../ui_common/hints/hint.tsx';
import { isEnter } from '../../ui_common/keyboard/enter_key.ts';
import { cssColor } from '../../ui_common/look/color.ts';
import type { Anchor } from '../../ui_common/menus/menu_place.ts';
import { SettingsGroup } from '../../ui_common/rows/settings_group.tsx';
import { SettingsRow } from '../../ui_common/rows/settings_row.tsx';
import { DropdownField } from '../../ui_common/segments/dropdown_field.tsx';
import { SegmentedButtonGroup } from '../../ui_common/segments/segmented_button_group.tsx';
import { ServicesContext, useService } from '../../ui_common/state/services_context.tsx';
import { useNotifier } from '../../ui_common/state/use_notifier.tsx';
import { recordManagerKey } from '../data/record_manager.ts';
import { measuresPairs } from '../figures/measures_state.ts';
import { NameField } from './name_field.tsx';
import { pickTrackerGroup, pickTrackerTag } from './record_pickers.tsx';
import { showTrackerTemplatePicker } from './show_tracker_template_picker.tsx';
import styles from './tracker_record_form.module.css';
import type { TrackerRecordFormState } from './tracker_record_form.ts';

interface TrackerRecordFormProps {
  /** Made and kept by whoever opens the form. */
  readonly form: TrackerRecordFormState;
  /** Called when the record was saved or deleted. */
  readonly onSaved: () => void;
}

interface PartProps {
  readonly form: TrackerRecordFormState;
}

/**
 * The values are those of item.isCheckIn, so the picked one goes to setCheckIn as it is.
 */
const modes = [
  { value: false, label: '记录数值', icon: NumbersRounded },
  { value: true, label: '打卡模式', icon: CheckCircleOutlineRounded },
];

/** The form of one record, new or changed, and of its item where that is new. */
export function TrackerRecordForm({ form, onSaved }: TrackerRecordFormProps) {
  // The form stays the same object while its fields change, so React would not notice typing by
  // itself. The parts below do not listen to this revision themselves and rely on being rendered
  // from here.
  useNotifier(form.revision);
  // An item may come or go while its name stands here.
  useNotifier(useService(recordManagerKey).revision);
  // Points at the wrapper of the value and unit fields. Enter in the name looks up the first
  // textarea inside it, which is the value, so the order of the two fields in Value matters.
  const value = useRef<HTMLDivElement>(null);

  async function save() {
    // False means that nothing was saved, for instance because the name is missing or the value is
    // no amount. The form then stays open with its text and its messages.
    if (await form.save()) onSaved();
  }

  // A proposal has no Kind part, since saving it hands over a record and writes no item. The bar
  // offers a group for a new record and deletion for a stored one.
  return (
    <FormFrame form={form} onSave={save}>
      <SettingsGroup>
        {!form.isProposal && <Kind form={form} />}
        <NameField form={form} onEnter={() => value.current?.querySelector('textarea')?.focus()} />
        <div ref={value}>
          <Value form={form} onEnter={save} />
        </div>
      </SettingsGroup>
      <SettingsGroup>
        <Details form={form} onEnter={save} />
      </SettingsGroup>
      <FormBar form={form} onSave={save} label={form.isProposal ? '确认修改' : undefined}>
        {form.isNew ? <Group form={form} /> : <DeleteButton form={form} onDeleted={onSaved} />}
      </FormBar>
    </FormFrame>
  );
}

/** What kind of item it is. A known one knows that itself. */
function Kind({ form }: PartProps) {
  const services = useContext(ServicesContext);
  // isInherited and isNameFixed are separate questions. After 跑步 is typed into a blank form, the
  // item is known, so the mode is locked and the tag hidden, but the name can still change and 选项目
  // stays. For a stored record the mode is locked too, while the tag button remains.
  const { item, isNew, isInherited, isNameFixed, isSaving } = form;

  async function fillIn() {
    const choice = await showTrackerTemplatePicker(services);
    // A picker closed without a choice leaves the form as it was. A choice replaces name, type and
    // unit and empties the value.
    if (choice) form.takeTemplate(choice);
  }

  // While a save runs, inert takes clicks and focus from all the buttons in this row at once, so
  // the item cannot change under the save.
  return (
    <div className={styles.kind} inert={isSaving}>
      <SegmentedButtonGroup
        label="记录方式"
        value={item.isCheckIn}
        options={modes}
        enabled={isNew && !isInherited}
        onChange={isCheckIn => form.choose(chosen => chosen.setCheckIn(isCheckIn))}
      />
      <span className={styles.ofItem}>
        {!isInherited && (
          <Button
            size="small"
            aria-label={`标签：${item.tag || '无'}`}
            startIcon={item.tag === '' ? <LabelOutlined /> : <LabelRounded />}
            className={styles.tag}
            onClick={() => pickTrackerTag(services, form)}
          >
            <span>{item.tag || '标签'}</span>
          </Button>
        )}
        {!isNameFixed && (
          <Button size="small" onClick={fillIn}>
            选项目
          </Button>
        )}
      </span>
    </div>
  );
}

interface FieldsProps extends PartProps {
  readonly onEnter: () => void;
}

function Value({ form, onEnter }: FieldsProps) {
  const { texts, item, isNew, isNameFixed, isSaving, valueError } = form;
  const errorId = useId();
  // Shared by both fields, so Enter saves from either. A read-only field, unlike a disabled one,
  // keeps its focus during the save, so after a failed one the user can type on.
  const keys = { readOnly: isSaving, onKeyDown: (event: KeyboardEvent) => saveAtEnter(event, onEnter) };
  // The value takes the focus at once if the form was opened with a known item such as 跑步 and that
  // item counts numbers. In a blank form the name is not fixed, so the focus is not taken from
  // there. Typing in any field clears valueError, and the message goes with it.
  return (
    <div className={styles.value}>
      <TextRow
        {...keys}
        icon={<NumbersRounded />}
        placeholder={item.isCheckIn ? '数量（可选）' : '数值（可选）'}
        // The number pad of phones has no slash.
        inputMode={measuresPairs(item.name) ? 'text' : 'decimal'}
        aria-invalid={valueError !== ''}
        aria-describedby={errorId}
        // The name is there already.
        autoFocus={isNew && isNameFixed && !item.isCheckIn}
        value={texts.value}
        onChange={value => form.setTexts({ value })}
      />
      <TextRow
        {...keys}
        icon={<StraightenRounded />}
        placeholder="单位（可选）"
        value={texts.unit}
        onChange={unit => form.setTexts({ unit })}
      />
      <FieldError id={errorId} text={valueError} />
    </div>
  );
}

function Details({ form, onEnter }: FieldsProps) {
  // The description gets no Enter handler, because it is the one text that may have several lines.
  // The button for used types appears when the item has some to show; a locked item that was not
  // unlocked gives none.
  const { texts, item, isSaving } = form;
  return (
    <>
      <TextRow
        icon={<CategoryOutlined />}
        placeholder="类别（可选，例如：户外跑）"
        readOnly={isSaving}
        value={texts.type}
        onChange={type => form.setTexts({ type })}
        onKeyDown={event => saveAtEnter(event, onEnter)}
        trailing={item.types.length > 0 && <UsedTypes form={form} />}
      />
      <DescriptionRow
        placeholder="描述（可选）"
        readOnly={isSaving}
        value={texts.desc}
        onChange={desc => form.setTexts({ desc })}
      />
      <Time form={form} />
    </>
  );
}

function saveAtEnter(event: KeyboardEvent, save: () => void): void {
  if (!isEnter(event)) return;
  // The fields are textareas, so without this Enter would also put a line break into the text that
  // is being saved.
  event.preventDefault();
  save();
}

function UsedTypes({ form }: PartProps) {
  const presenter = useService(presenterKey);

  async function choose(anchor: Anchor) {
    // Built at the click, so the marked entry fits what the field holds at that moment. The
    // comparison is exact: a type typed with an extra space marks nothing.
    const entries = form.item.types.map(type => ({
      value: type,
      label: type,
      selected: type === form.texts.type,
    }));
    const type = await presenter.showAnchoredMenu([{ entries }], anchor, { maxHeight: 320 });
    // Null stands for a menu closed without a choice, and the typed type then stays.
    if (type !== null) form.setTexts({ type });
  }

  return (
    <Hint title="快选类别" describeChild>
      <Button
        size="small"
        startIcon={<HistoryRounded />}
        className={styles.history}
        disabled={form.isSaving}
        onClick={event => choose(event.currentTarget)}
      >
        历史
      </Button>
    </Hint>
  );
}

function Time({ form }: PartProps) {
  const presenter = useService(presenterKey);
  const { time } = form;

  async function pickDate(anchor: Anchor) {
    const date = await showDatePickerForStyle(presenter, time.date, anchor);
    // Year, month and day are set in one step, and hour and minute stay. Going from 31 January to
    // 28 February one part at a time would pass through 31 February. A time that differs from the
    // opened one also keeps followToday from moving it when a new day begins.
    if (date) form.setTime(time.with({ year: date.year, month: date.month, day: date.day }));
  }

  return (
    <div inert={form.isSaving}>
      <SettingsRow
        fieldIcon={<ScheduleOutlined />}
        title="时间"
        trailing={
          <span className={styles.time}>
            <Chip name="日期" text={`${time.year}/${time.month}/${time.day}`} onClick={pickDate} />
            <TimeChip
              name="时间"
              value={time}
              onChange={({ hour, minute }) => form.setTime(time.with({ hour, minute }))}
            />
          </span>
        }
      />
    </div>
  );
}

/** The group into which a new item goes. */
function Group({ form }: PartProps) {
  const services = useContext(ServicesContext);
  const groups = useService(recordGroupsKey);
  // Listens to the groups as well, so that a group renamed or removed elsewhere shows here. The
  // hooks stand before the early return below, because React needs the same hooks in every render.
  useNotifier(groups.revision);
  // A known item already has its group, and a proposal stores no item, so neither has anything to
  // choose here.
  if (form.isInherited || form.isProposal) return <span />;
  // The group that the item names may have been deleted meanwhile. Label and colour both use the
  // uuid found here, so they agree with each other.
  const uuid = groups.nearestLiveGroup(form.item.groupUuid);
  const label = groups.groupDisplayPath(uuid);
  return (
    <DropdownField
      label={label}
      semanticLabel={`选择追踪分组，${label}`}
      dotColor={cssColor(groups.groupColor(uuid))}
      minWidth={140}
      maxWidth={180}
      maxLines={1}
      height={36}
      disabled={form.isSaving}
      onClick={event => pickTrackerGroup(services, form, event.currentTarget)}
    />
  );
}

function DeleteButton({ form, onDeleted }: PartProps & { readonly onDeleted: () => void }) {
  return (
    <Button
      color="error"
      startIcon={<DeleteOutlineRounded />}
      disabled={form.isSaving}
      onClick={async () => {
        // The form asks for confirmation itself and gives false if the user declines or it is
        // busy, so the caller is told just when the record is gone.
        if (await form.delete()) onDeleted();
      }}
    >
      删除
    </Button>
  );
}
