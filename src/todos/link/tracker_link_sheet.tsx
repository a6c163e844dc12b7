import AddRounded from '@mui/icons-material/AddRounded';
import FilterAltOffRounded from '@mui/icons-material/FilterAltOffRounded';
import FormatListBulletedRounded from '@mui/icons-material/FormatListBulletedRounded';
import LinkOffRounded from '@mui/icons-material/LinkOffRounded';
import LinkRounded from '@mui/icons-material/LinkRounded';
import PlaylistAddRounded from '@mui/icons-material/PlaylistAddRounded';
import SearchOffRounded from '@mui/icons-material/SearchOffRounded';
import StraightenRounded from '@mui/icons-material/StraightenRounded';
import TaskAltRounded from '@mui/icons-material/TaskAltRounded';
import Button from '@mui/material/Button';
import RadioGroup from '@mui/material/RadioGroup';
import TextField from '@mui/material/TextField';
import { type FormEvent, useContext, useEffect, useRef } from 'react';
import type { TrackingLink } from '../../events/model/tracking_link.ts';
import { TrackerItemIcon } from '../../trackers/look/tracker_item_icon.tsx';
import { EmptyState } from '../../ui_common/cards/empty_state.tsx';
import type { Close } from '../../ui_common/dialogs/presenter.ts';
import { isEnter } from '../../ui_common/keyboard/enter_key.ts';
import { cssColor } from '../../ui_common/look/color.ts';
import { SearchField } from '../../ui_common/pickers/search_field.tsx';
import { RadioRow } from '../../ui_common/rows/radio_row.tsx';
import { SegmentedButtonGroup } from '../../ui_common/segments/segmented_button_group.tsx';
import { ServicesContext } from '../../ui_common/state/services_context.tsx';
import { useViewState } from '../../ui_common/state/use_view_state.tsx';
import { ChoiceTile, GuidedSheet } from './guided_sheet.tsx';
import { TrackerLinkState } from './tracker_link.ts';
import styles from './tracker_link_sheet.module.css';

/** What the user has decided: the link is another one, or there is none any more. */
export interface ChosenTrackerLink {
  /**
   * Null removes the link. Cancelling gives null in place of this whole object, so a caller has to
   * test the object before it looks at the link.
   */
  readonly link: TrackingLink | null;
}

interface TrackerLinkSheetProps {
  readonly defaultName: string;
  readonly link: TrackingLink | null;
  readonly close: Close<ChosenTrackerLink>;
}

interface PartProps {
  readonly state: TrackerLinkState;
}

/**
 * The values are the modes the state knows: 'create' shows the form for a new tracker, and the
 * other one shows the list.
 */
const modes = [
  { value: 'select', label: '选择已有', icon: FormatListBulletedRounded },
  { value: 'create', label: '新建追踪', icon: AddRounded },
] as const;

export function TrackerLinkSheet({ close, ...props }: TrackerLinkSheetProps) {
  const services = useContext(ServicesContext);
  // Everything but close goes into the state, which therefore can't end the dialog; only this
  // component does.
  const state = useViewState(TrackerLinkState, { services, ...props });
  const { mode, isBusy, canUnlink, canConfirm, isLinkedItemHidden } = state;

  function confirm(event: FormEvent) {
    // Without this the browser would submit the form itself and load the page anew.
    event.preventDefault();
    // The state is asked for a link only while it can be confirmed. A falsy result leaves the
    // sheet open, with the input still there to correct.
    const link = canConfirm && state.confirm();
    if (link) close({ link });
  }

  // The form surrounds the whole sheet so that the submit button among the actions belongs to it,
  // and Enter in a text field of the create mode confirms as well. The browser's own validation is
  // off because the state supplies the message for the name.
  return (
    <form noValidate onSubmit={confirm}>
      <GuidedSheet
        title="联动追踪记录"
        icon={<LinkRounded />}
        actions={
          <>
            {canUnlink && (
              <Button disabled={isBusy} onClick={() => close({ link: null })}>
                解除关联
              </Button>
            )}
            <Button onClick={() => close(null)}>取消</Button>
            <Button type="submit" variant="contained" disabled={!canConfirm}>
              {mode === 'create' ? '创建并关联' : '确认关联'}
            </Button>
          </>
        }
      >
        <div className={styles.content}>
          <SegmentedButtonGroup
            label="关联到"
            value={mode}
            options={modes}
            onChange={chosen => state.setMode(chosen)}
            expand
            equalWidths
          />
          {isLinkedItemHidden && <p className={styles.caption}>当前关联 · {state.linkedText}</p>}
          {mode === 'create' ? <NewTracker state={state} /> : <KnownTrackers state={state} />}
        </div>
      </GuidedSheet>
    </form>
  );
}

/**
 * Fields for a tracker that doesn't exist yet. Each change passes only the property it concerns to
 * setNew. The unit is asked for only when values are recorded, as a plain check-in has no number
 * to measure.
 */
function NewTracker({ state }: PartProps) {
  const { newName, newIsCheckIn, newUnit, nameError } = state;
  return (
    <>
      <TextField
        fullWidth
        label="项目名称"
        placeholder="例如：健身打卡"
        value={newName}
        error={nameError !== ''}
        helperText={nameError}
        slotProps={{ formHelperText: { role: 'alert' }, htmlInput: { autoComplete: 'off' } }}
        onChange={event => state.setNew({ newName: event.target.value })}
      />
      <RadioGroup aria-label="记录方式">
        <p className={styles.caption}>记录方式</p>
        <ChoiceTile
          icon={<TaskAltRounded />}
          title="自动打卡"
          subtitle="勾选完成后自动记一笔。"
          selected={newIsCheckIn}
          onChange={() => state.setNew({ newIsCheckIn: true })}
        />
        <ChoiceTile
          icon={<StraightenRounded />}
          title="记录数值"
          subtitle="勾选完成后填写数值，再保存记录。"
          selected={!newIsCheckIn}
          onChange={() => state.setNew({ newIsCheckIn: false })}
        />
      </RadioGroup>
      {!newIsCheckIn && (
        <TextField
          fullWidth
          label="单位（选填）"
          placeholder="例如：公里"
          value={newUnit}
          slotProps={{ htmlInput: { autoComplete: 'off' } }}
          onChange={event => state.setNew({ newUnit: event.target.value })}
        />
      )}
    </>
  );
}

/**
 * The list to choose from, narrowed by the search. With 5 names and a search that matches none,
 * the search field stays, since it depends on names, while the empty state appears, since it
 * depends on shownNames. A linked item that is gone gets a tile of its own above the others, so
 * the current link stays visible and can be selected again after another one was tried.
 */
function KnownTrackers({ state }: PartProps) {
  const { names, shownNames, filterText, searchText, isLinkedItemGone, linkedName, selectedName } = state;
  // The status element stays mounted while its content comes and goes, so that screen readers can
  // announce when the list runs empty.
  return (
    <>
      {names.length > 0 && (
        <SearchField
          hint="搜索追踪项目"
          value={searchText}
          onChange={text => state.search(text)}
          // Enter in the search field would confirm what was chosen before.
          inputProps={{ onKeyDown: event => isEnter(event) && event.preventDefault() }}
        />
      )}
      {filterText !== null && <p className={styles.caption}>追踪页筛选 · {filterText}</p>}
      <RadioGroup aria-label="追踪项目">
        {isLinkedItemGone && linkedName !== null && (
          <ChoiceTile
            icon={<LinkOffRounded />}
            title={state.linkedText}
            subtitle="当前关联 · 项目不可用"
            selected={selectedName === linkedName}
            onChange={() => state.selectTrackerProject(linkedName)}
          />
        )}
        {shownNames.map(name => (
          <Tracker key={name} state={state} name={name} />
        ))}
      </RadioGroup>
      <div role="status">{shownNames.length === 0 && <Nothing state={state} />}</div>
    </>
  );
}

interface TrackerProps extends PartProps {
  readonly name: string;
}

/**
 * One tracker, with its types unfolded beneath it while it is selected. A colour value of 0 stands
 * for no colour of its own, and both the icon and its tile then fall back to their defaults.
 */
function Tracker({ state, name }: TrackerProps) {
  const { iconCodePoint, colorValue } = state.itemOf(name);
  const isSelected = state.isSelected(name);
  // Kinds are looked up for the selected tracker only; the others skip that work on each render.
  const hasTypes = isSelected && state.kindsOf(name).types.length > 0;
  const tile = useRef<HTMLDivElement>(null);
  // The list may be long, and what unfolds below the last one in sight is not to be missed.
  useEffect(() => {
    // The effect runs after the types have been rendered into the tile, so their height counts. It
    // also runs on mount, which brings an item that is already selected into view. With 'nearest'
    // nothing moves if the tile is fully visible.
    if (isSelected) tile.current?.scrollIntoView({ block: 'nearest' });
  }, [isSelected]);
  return (
    <div ref={tile} className={styles.tracker}>
      <ChoiceTile
        icon={<TrackerItemIcon iconCodePoint={iconCodePoint} color={colorValue || undefined} size={20} />}
        iconColor={colorValue === 0 ? undefined : cssColor(colorValue)}
        title={name}
        subtitle={state.describe(name)}
        selected={isSelected}
        onChange={state.isBusy ? undefined : () => state.selectTrackerProject(name)}
      />
      {hasTypes && <Types state={state} name={name} />}
    </div>
  );
}

/** What the records are filed under, for an item that has several kinds of them. */
function Types({ state, name }: TrackerProps) {
  // A null unit means that the tracker's values have several units, so the item as a whole can't
  // be linked and a type has to be picked.
  const { types, unit } = state.kindsOf(name);
  const { selectedType, isBusy } = state;
  // An empty selectedType stands for the item itself. With a null unit that row is neither
  // selected nor selectable, so no radio is marked until a type is chosen. While the state is
  // busy, the rows get no handler.
  return (
    <RadioGroup aria-label="选择类别" className={styles.types}>
      <p className={styles.caption}>选择类别</p>
      <RadioRow
        title="仅关联到此项目"
        subtitle={unit === null && '项目使用多种数值单位，请选择小类。'}
        selected={selectedType === '' && unit !== null}
        onChange={isBusy || unit === null ? undefined : () => state.selectType('')}
      />
      {types.map(type => (
        <RadioRow
          key={type}
          title={type}
          selected={selectedType === type}
          onChange={isBusy ? undefined : () => state.selectType(type)}
        />
      ))}
    </RadioGroup>
  );
}

/**
 * Picks the reason for an empty list, and the order of the tests matters. If there are names at
 * all, only the search can have hidden them. If there are none but a filter is set, the filter is
 * named; without one, there are no trackers yet.
 */
function Nothing({ state }: PartProps) {
  if (state.names.length > 0) {
    return (
      <EmptyState icon={SearchOffRounded} text="没有找到匹配的项目" hint="试试项目名称中的其他关键词。" />
    );
  }
  if (state.filterText !== null) {
    return (
      <EmptyState
        icon={FilterAltOffRounded}
        text="当前筛选下没有追踪项目"
        hint="可以调整追踪页的筛选，或在这里新建一个项目。"
      />
    );
  }
  return (
    <EmptyState
      icon={PlaylistAddRounded}
      text="还没有追踪项目"
      hint="切到「新建追踪」，为这项待办创建第一个项目。"
    />
  );
}
