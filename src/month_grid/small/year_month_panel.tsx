/*
 * Draws the panel for choosing a month and passes clicks and keys to `YearMonthPanelState`, which
 * holds the page, the tiles and the place of the keyboard. One grid serves for months and for
 * years: a chosen year leads back to the months, and a chosen month goes out through
 * `onMonthPicked`. One tile at a time has `tabIndex` 0, and the focus is moved to it after the
 * state has counted a move.
 */
import ArrowDropDownRounded from '@mui/icons-material/ArrowDropDownRounded';
import ArrowDropUpRounded from '@mui/icons-material/ArrowDropUpRounded';
import ChevronLeftRounded from '@mui/icons-material/ChevronLeftRounded';
import ChevronRightRounded from '@mui/icons-material/ChevronRightRounded';
import ButtonBase from '@mui/material/ButtonBase';
import { type KeyboardEvent, useLayoutEffect, useRef } from 'react';
import { deviceKey } from '../../app_state/device_services.ts';
import type { DateTime } from '../../base/time/date_time.ts';
import { CvAppBarActionButton } from '../../ui_common/rows/cv_app_bar_action_button.tsx';
import { useService } from '../../ui_common/state/services_context.tsx';
import { useViewState } from '../../ui_common/state/use_view_state.tsx';
import styles from './year_month_panel.module.css';
import { YearMonthPanelState } from './year_month_panel.ts';

interface YearMonthPanelProps {
  readonly initialMonth: DateTime;
  /** Called with the 1st of the month. */
  readonly onMonthPicked: (month: DateTime) => void;
}

/** The panel that leads to another month. Shown by `showYearMonthPanel`. */
export function YearMonthPanel({ initialMonth, onMonthPicked }: YearMonthPanelProps) {
  const { today } = useService(deviceKey).clock;
  // The state calls `onMonthPicked` itself, so the clicks below need not tell a month from a year.
  const panel = useViewState(YearMonthPanelState, { today, initialMonth, onMonthPicked });
  const { isYearPageShown, focusMoves } = panel;
  const grid = useRef<HTMLDivElement>(null);

  // biome-ignore lint/correctness/useExhaustiveDependencies: the tile has moved when the count has risen.
  useLayoutEffect(() => {
    // Runs after the first drawing too, so the keyboard starts on a tile. A chosen year also
    // raises the count: the grid is then a new element because of its `key`, and the ref already
    // points to it when a layout effect runs. Opening the years does not raise it, which leaves
    // the focus on the title button.
    grid.current?.querySelector<HTMLElement>('[tabindex="0"]')?.focus();
  }, [focusMoves]);

  function press(event: KeyboardEvent<HTMLElement>): void {
    // The computed value lists one width for each column, so "60px 60px 60px 60px" gives 4. Up and
    // down thus move by a whole row, however many columns the stylesheet makes.
    const columns = getComputedStyle(event.currentTarget).gridTemplateColumns.split(' ').length;
    // Arrows and page keys would otherwise scroll as well. Other keys, such as Tab and Enter, keep
    // what the browser does with them.
    if (panel.press(event.key, columns)) event.preventDefault();
  }

  // Capitalised because JSX takes a lower-case name for an HTML element.
  const Arrow = isYearPageShown ? ArrowDropUpRounded : ArrowDropDownRounded;
  return (
    <div>
      <div className={styles.header}>
        <CvAppBarActionButton
          icon={<ChevronLeftRounded />}
          tooltip={isYearPageShown ? '上一组年份' : '上一年'}
          size={44}
          onClick={panel.hasPrevious ? () => panel.turn(-1) : undefined}
        />
        <ButtonBase
          className={styles.title}
          aria-label={`${panel.title}，${isYearPageShown ? '收起年份面板' : '展开年份面板'}`}
          aria-expanded={isYearPageShown}
          onClick={() => panel.toggleYearPage()}
        >
          {panel.title}
          <Arrow />
        </ButtonBase>
        <CvAppBarActionButton
          icon={<ChevronRightRounded />}
          tooltip={isYearPageShown ? '下一组年份' : '下一年'}
          size={44}
          onClick={panel.hasNext ? () => panel.turn(1) : undefined}
        />
      </div>
      <div
        key={isYearPageShown ? 'yearGrid' : 'monthGrid'}
        ref={grid}
        role="listbox"
        aria-label={panel.title}
        className={styles.tiles}
        onKeyDown={press}
      >
        {panel.tiles.map(tile => (
          <ButtonBase
            key={tile.value}
            role="option"
            className={styles.tile}
            tabIndex={tile.value === panel.tabStop ? 0 : -1}
            aria-selected={tile.isSelected}
            aria-current={tile.isCurrent ? 'date' : undefined}
            disabled={!tile.isEnabled}
            onClick={() => panel.choose(tile.value)}
          >
            {tile.label}
          </ButtonBase>
        ))}
      </div>
    </div>
  );
}
