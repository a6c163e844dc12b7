/*
 * Lays out the calendar settings as groups of rows over one AppSettings object. Most switches just
 * name the setting they stand for, while the week count and the weekend marks go through the
 * functions of week_settings, which take the settings object and the new value. Some rows depend
 * on others: the city row needs the weather switched on, and WeekCount and WeekendRest unfold
 * under their switches. The default calendar is stored as text, and the chooser's entry for the
 * calendar used last stores a text that matches no calendar.
 */
import Button from '@mui/material/Button';
import Collapse from '@mui/material/Collapse';
import { deviceKey } from '../../app_state/device_services.ts';
import { pageOpenerKey } from '../../app_state/page_opener.ts';
import type { AppSettings } from '../../app_state/settings/app_settings.ts';
import type { WeekendRestType } from '../../app_state/settings/weekend_rest.ts';
import { weekdayLabel } from '../../calendar_core/days/weeks.ts';
import { useCompactScreen } from '../../ui_common/look/use_screen.tsx';
import { SettingsGroup } from '../../ui_common/rows/settings_group.tsx';
import { SettingsRow } from '../../ui_common/rows/settings_row.tsx';
import { SettingsSwitchRow } from '../../ui_common/rows/settings_switch_row.tsx';
import { useService } from '../../ui_common/state/services_context.tsx';
import { useNotifier } from '../../ui_common/state/use_notifier.tsx';
import { weatherCitySearchPageKey } from '../../weather/cities/city_pages.ts';
import { weatherServiceKey } from '../../weather/service/weather_service.ts';
import { CalendarCategoryChooser } from './calendar_category_chooser.tsx';
import { DayField } from './day_field.tsx';
import { ChoiceRow, SwitchRow, useSettings } from './setting_rows.tsx';
import {
  clearWeekCount,
  setWeekCountEnd,
  setWeekCountStart,
  setWeekendRest,
  setWeekendRestType,
} from './week_settings.ts';

/**
 * The choices for the first day of the week, stored as the numbers 1 to 7 and shown with the
 * prefix 周.
 */
const weekdays = [1, 2, 3, 4, 5, 6, 7].map(value => ({ value, label: weekdayLabel(value, '周') }));

/** The row that asks for a city. Until the weather has a place, no day shows any. */
function MissingCity() {
  const weather = useService(weatherServiceKey);
  const pages = useService(pageOpenerKey);
  // Read through the notifier of the weather, so that the row can go away once a place is known
  // while the section stays open. The hook comes before the early return, as hooks must run on
  // every render.
  const isPlaceKnown = useNotifier(weather.changes, () => weather.isPlaceKnown);
  if (isPlaceKnown) return null;
  return (
    <SettingsRow
      title="选择城市"
      subtitle="选择后才会显示天气"
      onClick={() => pages.open(weatherCitySearchPageKey)}
    />
  );
}

/** 日历设置 */
export function CalendarSettingsSection() {
  // The rows that unfold are decided from this object, so the component has to see each change of
  // the settings that it reads here.
  const settings = useSettings();
  // Small screens have no use for two of the settings: a press rests there to create an event, and the days of a year
  // have no room for lunar ones.
  const isCompact = useCompactScreen();
  // The weekend switch has no setting of its own: it is on while weekendRestShowTypes has an
  // entry. With [1] it is on and its part is open; once the list is empty it is off and the part
  // folds up. unmountOnExit takes a folded part out of the tree when the closing animation ends.
  return (
    <>
      <SettingsGroup>
        <SwitchRow setting="showWeatherInCalendar" title="显示天气" subtitle="在日历格子中显示天气图标" />
        {settings.showWeatherInCalendar && <MissingCity />}
        <SwitchRow setting="showMonthHeader" title="显示月份" subtitle="在日历页顶部显示当前月份" />
        <SwitchRow setting="showTableBorder" title="显示格线" subtitle="在日期之间显示分隔线" />
        <SwitchRow
          setting="showOtherMonthDates"
          title="显示其他月日期"
          subtitle="在月历首尾显示上/下月的日期，点击可跳转"
        />
        <SwitchRow
          setting="showSanfuShujiuInCalendar"
          title="显示三伏三九"
          subtitle="在日历格子中显示初伏、中伏、末伏和数九标记"
        />
        <SwitchRow
          setting="enableMultiEventDots"
          title="显示多个事件圆点"
          subtitle="当天有多个日程时，显示多个小圆点(彩色)"
        />
        <SwitchRow
          setting="showCompletedTodosInCalendar"
          title="显示已完成待办"
          subtitle="在日历视图中显示已完成的待办项目"
        />
        <SwitchRow
          setting="dimExpiredEvents"
          title="淡化过期日程"
          subtitle="开启后，月视图和周视图中过期日程/待办会降低透明度显示"
        />
        <SwitchRow setting="autoScrollSnap" title="自动吸附" subtitle="日程页面滚动时自动吸附对齐" />
      </SettingsGroup>
      <SettingsGroup>
        {!isCompact && (
          <SwitchRow
            setting="weekViewDoubleTapToCreate"
            title="周视图双击创建日程"
            subtitle="开启后需双击时间格才会创建日程，避免误触"
          />
        )}
        <SwitchRow
          setting="weekViewShowDescription"
          title="周视图显示描述"
          subtitle="在日程格子中显示备注/描述内容"
        />
        <SwitchRow
          setting="weekViewShowLocation"
          title="周视图显示地点"
          subtitle="在日程格子中显示地点信息"
        />
        <SwitchRow setting="weekViewShowTime" title="周视图显示时间" subtitle="在日程格子中显示起止时间" />
      </SettingsGroup>
      {!isCompact && (
        <SettingsGroup footnote="窗口足够宽时，年视图才有位置显示这些内容">
          <SwitchRow
            setting="yearViewShowLunar"
            title="年视图显示农历"
            subtitle="在每天下方显示农历、节日和节气"
          />
          <SwitchRow
            setting="yearViewShowWorkBadges"
            title="年视图显示休和班"
            subtitle="在日期旁标出放假和调休上班"
          />
        </SettingsGroup>
      )}
      <SettingsGroup>
        <SwitchRow setting="showWeeks" title="显示周数" subtitle="在左侧显示每周编号" />
        <Collapse in={settings.showWeeks} unmountOnExit>
          <WeekCount settings={settings} />
        </Collapse>
      </SettingsGroup>
      <SettingsGroup>
        <SettingsSwitchRow
          title="周末显示休"
          subtitle="在日期右上角显示自定义休息标记"
          value={settings.weekendRestShowTypes.length > 0}
          onChange={isOn => setWeekendRest(settings, isOn)}
        />
        <Collapse in={settings.weekendRestShowTypes.length > 0} unmountOnExit>
          <WeekendRest settings={settings} />
        </Collapse>
      </SettingsGroup>
      <SettingsGroup>
        <ChoiceRow setting="weekStart" title="每周起始日" subtitle="选择每周的第一天" options={weekdays} />
        <SettingsRow
          title="日程分类"
          subtitle="新建日程时使用的默认日历分类"
          trailing={
            <CalendarCategoryChooser
              value={settings.defaultEventCalendarId}
              onChange={defaultEventCalendarId => settings.change({ defaultEventCalendarId })}
            />
          }
        />
      </SettingsGroup>
    </>
  );
}

interface PartProps {
  readonly settings: AppSettings;
}

/**
 * Either date may be null, and its field then shows 默认. The clear button stands in the first row
 * but appears when either date is set, so an end without a start can be cleared too.
 */
function WeekCount({ settings }: PartProps) {
  const { customWeekStartDate: start, customWeekEndDate: end } = settings;
  return (
    <>
      <SettingsRow
        title="起始日期"
        subtitle="自定义周数起始日期"
        trailing={
          <>
            <DayField
              label="自定义周数起始日期"
              value={start}
              otherwise="默认"
              onChange={day => setWeekCountStart(settings, day)}
            />
            {(start || end) && (
              <Button size="small" onClick={() => clearWeekCount(settings)}>
                清除
              </Button>
            )}
          </>
        }
      />
      <SettingsRow
        title="结束日期"
        subtitle="自定义周数结束日期"
        trailing={
          <DayField
            label="自定义周数结束日期"
            value={end}
            otherwise="默认"
            onChange={day => setWeekCountEnd(settings, day)}
          />
        }
      />
    </>
  );
}

/**
 * Edits the list of rest types, where 1 is Saturday, 2 is Sunday and 3 the alternation of big and
 * small weeks. Type 3 takes over the rows of the other two and brings up the field for the first
 * big week.
 */
function WeekendRest({ settings }: PartProps) {
  const { clock } = useService(deviceKey);
  const { weekendRestShowTypes: types, weekendRestBigSmallWeekStartDate: start } = settings;
  const hasBigWeeks = types.includes(3);
  // Builds value and handler for one type. With types [1] the Saturday switch is on and the Sunday
  // one off.
  const switchOf = (type: WeekendRestType) => ({
    value: types.includes(type),
    // Today is read when the switch is flipped, not when the row is drawn, so a page left open
    // past midnight still passes the right day.
    onChange: (isOn: boolean) => setWeekendRestType(settings, type, isOn, clock.today),
  });
  // While type 3 is in the list, both day rows show as on and get no onChange, whatever else the
  // list holds: [3] alone shows Saturday and Sunday on. Without it each row follows its own type
  // and shows the subtitle passed in.
  const dayOff = (type: 1 | 2, subtitle: string) =>
    hasBigWeeks ? { value: true, subtitle: '单双周模式下自动启用' } : { ...switchOf(type), subtitle };
  return (
    <>
      <SettingsSwitchRow title="周六显示休" {...dayOff(1, '每周六显示休息标记')} />
      <SettingsSwitchRow title="周日显示休" {...dayOff(2, '每周日显示休息标记')} />
      <SettingsSwitchRow title="单双周" subtitle="起始周为大周，大周双休，小周仅周日休" {...switchOf(3)} />
      <Collapse in={hasBigWeeks} unmountOnExit>
        <SettingsRow
          title="起始日期"
          subtitle="所选日期所在周作为第一个大周"
          trailing={
            <DayField
              label="第一个大周"
              value={start}
              otherwise="选择日期"
              onChange={day => settings.change({ weekendRestBigSmallWeekStartDate: day })}
            />
          }
        />
      </Collapse>
    </>
  );
}
