/*
 * Shows one month as a table with a row for each day, to look over what the app works out for a
 * date, such as its week, lunar date and festival. The component takes the clock and the day
 * labels from the services and gives them to its state, which holds the shown month and the text
 * of the year field. Arrows and typing both end in the same check of the calendar's range before
 * the month changes.
 */
import ChevronLeftRounded from '@mui/icons-material/ChevronLeftRounded';
import ChevronRightRounded from '@mui/icons-material/ChevronRightRounded';
import IconButton from '@mui/material/IconButton';
import Stack from '@mui/material/Stack';
import Table from '@mui/material/Table';
import TableBody from '@mui/material/TableBody';
import TableCell from '@mui/material/TableCell';
import TableContainer from '@mui/material/TableContainer';
import TableHead from '@mui/material/TableHead';
import TableRow from '@mui/material/TableRow';
import TextField from '@mui/material/TextField';
import Typography from '@mui/material/Typography';
import { deviceKey } from '../../app_state/device_services.ts';
import type { Clock } from '../../base/time/clock.ts';
import { DateTime } from '../../base/time/date_time.ts';
import { daysInMonth, firstCalendarYear, lastCalendarYear } from '../../calendar_core/days/calendar_dates.ts';
import { isoWeekNumber, weekdayLabel } from '../../calendar_core/days/weeks.ts';
import { type DayLabels, dayLabelsKey } from '../../calendar_core/festivals/day_labels.ts';
import type { RegisteredScreen } from '../../ui_common/gallery/registered_screen.ts';
import { useService } from '../../ui_common/state/services_context.tsx';
import { useViewState } from '../../ui_common/state/use_view_state.tsx';
import { ViewState } from '../../ui_common/state/view_state.ts';

/**
 * The gallery finds this by the file's ending and the name of the export, so both have to stay as
 * they are.
 */
export const screen: RegisteredScreen = {
  title: '日期、农历与节日',
  views: { 月份: () => <MonthOfDays /> },
};

interface MonthProps {
  readonly clock: Clock;
  readonly labels: DayLabels;
}

/**
 * Keeps the typed year apart from the month, so a half-typed year can stand in the field while the
 * table stays where it is.
 */
class MonthState extends ViewState<MonthProps> {
  /**
   * Has to be the first of the month, since the days are counted on from it.
   */
  month = this.props.clock.today.with({ day: 1 });
  /**
   * Fields are set in the order they are written, so this has to come after the month.
   */
  yearText = String(this.month.year);

  /**
   * Nothing of its own changes here. The update is for the rows, which read the labels anew at
   * each drawing.
   */
  override start(): void {
    this.listen(this.props.labels.changes, () => this.update());
  }

  /**
   * Worked out at each reading and not kept. For June the index runs from 0 to 29, which gives the
   * 1st to the 30th.
   */
  get days() {
    const { year, month } = this.month;
    return Array.from({ length: daysInMonth(year, month) }, (_, index) =>
      this.props.labels.forDate(this.month.addDays(index)),
    );
  }

  move(months: number): void {
    const { year, month } = this.month;
    // The month may leave its year here: back from January asks for month 0, on from December for
    // month 13. This needs DateTime.wall to carry over into the year before or after.
    this.show(DateTime.wall(year, month + months));
  }

  typeYear(text: string): void {
    this.update(() => {
      this.yearText = text;
    });
    // With 202 in the field the table waits for the fourth digit. A year out of range stays in the
    // field, but moves nothing.
    if (/^\d{4}$/.test(text)) this.show(this.month.with({ year: Number(text) }));
  }

  /**
   * Ignores a month outside the calendar's years, so an arrow at either end does nothing.
   * Otherwise the text is set with the month, which also replaces a half-typed year when an arrow
   * is pressed.
   */
  private show(month: DateTime): void {
    if (month.year < firstCalendarYear || month.year > lastCalendarYear) return;
    this.update(() => {
      this.month = month;
      this.yearText = String(month.year);
    });
  }
}

function MonthOfDays() {
  const { clock } = useService(deviceKey);
  const state = useViewState(MonthState, { clock, labels: useService(dayLabelsKey) });
  return (
    <main>
      <Stack direction="row" spacing={1} sx={{ alignItems: 'center', p: 2 }}>
        <IconButton aria-label="上个月" onClick={() => state.move(-1)}>
          <ChevronLeftRounded />
        </IconButton>
        <TextField
          label="年"
          value={state.yearText}
          onChange={event => state.typeYear(event.target.value)}
          sx={{ width: 96 }}
        />
        <Typography variant="h6" component="h1">
          {state.month.month}月
        </Typography>
        <IconButton aria-label="下个月" onClick={() => state.move(1)}>
          <ChevronRightRounded />
        </IconButton>
      </Stack>
      <TableContainer>
        <Table size="small" sx={{ '& td, & th': { whiteSpace: 'nowrap' } }}>
          <TableHead>
            <TableRow>
              {['日期', '星期', '周', '休班', '农历', '干支', '节气', '节日', '格内文字'].map(head => (
                <TableCell key={head}>{head}</TableCell>
              ))}
            </TableRow>
          </TableHead>
          <TableBody>
            {state.days.map(({ date, badge, lunarDate, solarTerm, holiday, label }) => (
              <TableRow key={date.epochDay}>
                <TableCell>{date.formatDateKey()}</TableCell>
                <TableCell>{weekdayLabel(date.weekday)}</TableCell>
                <TableCell>{isoWeekNumber(date)}</TableCell>
                <TableCell>{badge}</TableCell>
                <TableCell>
                  {lunarDate?.year}年{lunarDate?.monthDayText}
                </TableCell>
                <TableCell>
                  {`${lunarDate?.yearGanzhi}年 ${lunarDate?.monthGanzhi}月 ${lunarDate?.dayGanzhi}日`}
                </TableCell>
                <TableCell>
                  {solarTerm && `${solarTerm} ${lunarDate?.currentTerm?.start.toIso().slice(11, 16)}`}
                </TableCell>
                <TableCell>{holiday}</TableCell>
                <TableCell>{label}</TableCell>
              </TableRow>
            ))}
          </TableBody>
        </Table>
      </TableContainer>
    </main>
  );
}
