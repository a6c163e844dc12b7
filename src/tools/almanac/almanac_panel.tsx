/*
 * Draws the almanac of a day as a panel for sizes from a small card to a full page. The size is
 * turned into a layout, the element is measured, and panelRows then decides which activities fit
 * and whether there is a table and room for the gods. The remaining flags are worked out here from
 * layout, height and props. With actions the date and arrows can be pressed; without them the same
 * panel is a still picture.
 */
import ChevronLeftRounded from '@mui/icons-material/ChevronLeftRounded';
import ChevronRightRounded from '@mui/icons-material/ChevronRightRounded';
import ButtonBase from '@mui/material/ButtonBase';
import type { ReactNode } from 'react';
import type { DateTime } from '../../base/time/date_time.ts';
import { DayAlmanac } from '../../calendar_core/almanac/day_almanac.ts';
import { monthDayText } from '../../calendar_core/days/date_texts.ts';
import { weekdayLabel } from '../../calendar_core/days/weeks.ts';
import { festivalIcon } from '../../calendar_ui/day/item_icons.tsx';
import { Hint } from '../../ui_common/hints/hint.tsx';
import type { Anchor } from '../../ui_common/menus/menu_place.ts';
import { CvAppBarActionButton } from '../../ui_common/rows/cv_app_bar_action_button.tsx';
import { useRoom } from '../../ui_common/split/use_room.tsx';
import { useTextMeasure } from '../../ui_common/text_measure/use_text_measure.tsx';
import { measureActivityChip } from './activity_rows.ts';
import { type ActivityActions, ActivityRows } from './activity_rows.tsx';
import { AlmanacCell } from './almanac_cell.tsx';
import look from './almanac_look.module.css';
import styles from './almanac_panel.module.css';
import { type AlmanacBadge, type AlmanacPanelSize, panelLayoutOf, panelRows } from './almanac_panel.ts';
import { DoubleHourRow } from './double_hour_row.tsx';
import { currentDoubleHour } from './double_hours.ts';

export interface AlmanacPanelActions extends ActivityActions {
  /**
   * Used by the layouts "full" and "large", the ones that have arrows beside the lunar date.
   */
  readonly onPrevious?: (() => void) | undefined;
  readonly onNext?: (() => void) | undefined;
  /**
   * Used by the layouts without arrows, where the whole date block is one button. The anchor is
   * that button, so a menu can be placed at it.
   */
  readonly onPickDate?: ((anchor: Anchor) => void) | undefined;
}

interface AlmanacPanelProps {
  readonly date: DateTime;
  readonly size: AlmanacPanelSize;
  /** The time for which the panel tells the hour. If missing, that of `date`. */
  readonly now?: DateTime;
  /**
   * Matters only in the layout "full", where the header also takes 52 pixels from the rows and the
   * table.
   */
  readonly showHeader?: boolean;
  /**
   * The size "small" leaves these lines out even when this is true. In the layout "mediumCard"
   * they cost the activity rows 16 pixels, as 64 instead of 48 are set aside.
   */
  readonly showMetadata?: boolean;
  readonly showHours?: boolean;
  /**
   * A wish, not a promise: the gods appear only in the layout "full", and only if its table gets
   * at least 364 pixels.
   */
  readonly showGods?: boolean;
  readonly showDirections?: boolean;
  readonly showActivities?: boolean;
  /** What presses do. Without them this is only a picture of a panel. */
  readonly actions?: AlmanacPanelActions | null;
  /** Whether the size "medium" has the date above what the day suits, not beside it. */
  readonly compactMedium?: boolean;
  /** Whether the panel is as high as it needs, instead of filling its parent. */
  readonly isUnbounded?: boolean;
  /** Room that is kept free at the right of the header, in pixels. */
  readonly extraInset?: number;
  /**
   * Names must differ, as each is the key of its badge.
   */
  readonly badges?: readonly AlmanacBadge[];
}

/** 老黄历 of a day, in as much detail as its size allows. */
export function AlmanacPanel({
  date,
  size,
  now = date,
  showHeader = true,
  showMetadata = true,
  showHours = true,
  showGods = true,
  showDirections = true,
  showActivities = true,
  actions = null,
  compactMedium = false,
  isUnbounded = false,
  extraInset = 0,
  badges = [],
}: AlmanacPanelProps) {
  const text = useTextMeasure();
  const [box, panel] = useRoom();
  const almanac = DayAlmanac.forDate(date);
  const layout = panelLayoutOf(size, compactMedium);
  const names = [look.look, styles.panel, styles[layout], styles[size], isUnbounded ? styles.unbounded : ''];
  // Before the element is measured its width is 0 and no row can be fitted. The empty element must
  // still carry the ref, or there would be nothing to measure and the panel would stay blank. The
  // hooks stand above this return so that they run in the same order on every render.
  if (!almanac || box.width === 0) return <div ref={panel} className={names.join(' ')} />;

  const { yi, ji, details } = almanac;
  // Dividing by the text scale turns measured pixels into those of the design, in which all limits
  // below are written. A box 600 high at a scale of 1.25 counts as 480, so larger text leaves room
  // for less.
  const height = isUnbounded ? null : box.height / text.textScale;
  // A panel without a fixed height is never low, so nothing is dropped from it for want of height.
  const isLow = (least: number) => height !== null && height < least;
  // Here `hasBadges` ignores the height, unlike the constant of that name below. The two differ
  // only for the size "small", and panelRows reads the flag only in the layout "full". Width is
  // divided by the text scale like the height, after the inset has been taken off.
  const rows = panelRows(
    { layout, size, yi, ji, hasBadges: badges.length > 0, showHeader, showMetadata, showGods },
    {
      width: (box.width - (layout === 'mediumCard' && !isUnbounded ? extraInset : 0)) / text.textScale,
      height,
      overflowMarker: true,
      measure: measureActivityChip(text),
    },
  );
  const isReduced = layout !== 'full';
  const hasTurns = layout === 'full' || layout === 'large';
  // A small card gives up its badges first and its date line second: at a height of 110 it still
  // has the date but no badges, at 90 neither. The lunar date always stays.
  const hasDateLine = size !== 'small' || !isLow(100);
  const hasBadges = badges.length > 0 && (size !== 'small' || !isLow(126));
  const hasMetadata = showMetadata && size !== 'small';

  // Gives a button where there are actions, else the bare icon. The handler is passed on only if
  // there is one, so the button never gets an `onClick` that is undefined.
  const turn = (icon: ReactNode, tooltip: string, onClick: (() => void) | undefined) =>
    actions ? (
      <CvAppBarActionButton icon={icon} tooltip={tooltip} size={44} {...(onClick && { onClick })} />
    ) : (
      <span className={styles.turn}>{icon}</span>
    );
  const lunarDate = <span className={styles.lunarDate}>{almanac.lunarText}</span>;
  // One block for both cases below, the pressable date and the plain one, so they can't come to
  // differ.
  const dateLines = (
    <>
      {hasDateLine && (
        <span className={styles.date}>{`${monthDayText(date)} ${weekdayLabel(date.weekday, '周')}`}</span>
      )}
      {hasTurns ? (
        <span className={styles.turns}>
          {turn(<ChevronLeftRounded />, '前一天黄历', actions?.onPrevious)}
          {lunarDate}
          {turn(<ChevronRightRounded />, '后一天黄历', actions?.onNext)}
        </span>
      ) : (
        lunarDate
      )}
      {hasMetadata && <span className={styles.ganzhi}>{almanac.ganzhiText}</span>}
      {hasMetadata && layout === 'full' && <span className={styles.season}>{almanac.seasonText}</span>}
    </>
  );
  // Draws one row of the table. Cells appear in the order in which the labels are written, and
  // each label is also the key of its cell.
  const cells = (labels: Readonly<Record<string, string>>) => (
    <dl className={styles.cells}>
      {Object.entries(labels).map(([label, value]) => (
        <AlmanacCell key={label} label={label} value={value} />
      ))}
    </dl>
  );

  // The table is present only in "large" and "full", the layouts for which panelRows gives a
  // height above 0. Below a height of 240 it loses the line with the year. Directions and the last
  // row of cells need "full".
  return (
    <div ref={panel} className={names.join(' ')}>
      {showHeader && layout === 'full' && (
        <div className={styles.header}>
          <span className={styles.title}>老黄历</span>
          <span className={styles.pill}>黄历详情</span>
          <span className={styles.pill}>择吉日</span>
        </div>
      )}
      <div
        className={layout === 'mediumCard' && isLow(112) ? `${styles.head} ${styles.low}` : styles.head}
        style={extraInset > 0 ? { paddingRight: extraInset } : undefined}
      >
        {actions && !hasTurns ? (
          <Hint describeChild title="选择黄历日期">
            <ButtonBase
              className={styles.day}
              onClick={({ currentTarget }) => actions.onPickDate?.(currentTarget)}
            >
              {dateLines}
            </ButtonBase>
          </Hint>
        ) : (
          <div className={styles.day}>{dateLines}</div>
        )}
        {hasBadges && <Badges badges={badges} />}
      </div>
      {showActivities && (
        <div className={styles.activities}>
          <ActivityRows title="宜" rows={rows.yi} names={yi} actions={actions} />
          <ActivityRows title="忌" rows={rows.ji} names={ji} actions={actions} />
        </div>
      )}
      {rows.tableHeight > 0 && (
        <div className={styles.table}>
          {!isLow(240) && <p className={styles.era}>{`黄帝纪元 ${date.year + 2697} 年`}</p>}
          {cells({ 五行: details.nayin, 值神: details.god, 冲煞: details.chong })}
          {showHours && <DoubleHourRow hours={almanac.hours} current={currentDoubleHour(date, now)} />}
          {cells({
            二十八星宿: details.star,
            建除十二神: details.officer,
            今日胎神: details.fetus.replace(' ', ''),
          })}
          {rows.hasGods &&
            cells({ 吉神宜趋: details.goodGods, 凶神宜忌: details.badGods, 星宿吉凶: details.starLuck })}
          {!isReduced &&
            showDirections &&
            cells({ 财神方位: details.wealth, 喜神方位: details.joy, 福神方位: details.fortune })}
          {!isReduced && cells({ 旬空: details.void, 六曜: details.sixYao })}
        </div>
      )}
    </div>
  );
}

function Badges({ badges }: { readonly badges: readonly AlmanacBadge[] }) {
  return (
    <div className={styles.badges}>
      {badges.map(({ name, isSolarTerm }) => {
        // The capital letter is needed: JSX takes a lower-case tag for an HTML element, not for a
        // component held in a variable.
        const Icon = festivalIcon(name, isSolarTerm);
        return (
          <span key={name} className={styles.badge}>
            <Icon />
            {name}
          </span>
        );
      })}
    </div>
  );
}
