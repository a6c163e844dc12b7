import { deviceKey } from '../../app_state/device_services.ts';
import { settingsPageKey } from '../../app_state/main_pages.ts';
import { type PageOpener, pageOpenerKey } from '../../app_state/page_opener.ts';
import type { Services } from '../../app_state/services.ts';
import {
  almanacDetailPageKey,
  dateCalculatorPageKey,
  luckyDaysPageKey,
} from '../../calendar_ui/almanac_tab/almanac_pages.ts';
import { upcomingPageKey } from '../../calendar_ui/coming/upcoming_page_key.ts';
import { courseManagerKey } from '../../courses/data/course_manager.ts';
import { openPhotoRecognition } from '../../courses/recognition/open_photo_recognition.ts';
import { cyclePageKey } from '../../cycle/page/cycle_pages.ts';
import { listedKinds } from '../../special_days/events/list/special_days_page.ts';
import { specialDaysPageKey } from '../../special_days/events/special_days_pages.ts';
import { holidayOverviewPageKey, holidaySections } from '../../special_days/festivals/festival_pages.ts';
import { luckyDaySearchPageKey } from '../../tools/almanac/lucky_day_search_page_key.ts';
import { weatherPageKey } from '../../weather/page/weather_pages.ts';
import type { AnswerLink } from '../conversation/messages.ts';
import { modulePageKey } from './module_page_key.ts';

type OpenPage = (pages: PageOpener, link: AnswerLink, services: Services) => void;

const openers: Readonly<Record<AnswerLink['destination'], OpenPage>> = {
  almanac: (pages, { date }, services) =>
    pages.open(almanacDetailPageKey, date ?? services.get(deviceKey).clock.today),
  auspicious_day(pages, { activity = '', date }) {
    if (activity.trim() === '') pages.open(luckyDaysPageKey, null);
    else {
      const description = '来自 AI 的择吉日快捷跳转';
      pages.open(luckyDaySearchPageKey, { activity: activity.trim(), description, startDate: date });
    }
  },
  date_calc: pages => pages.open(dateCalculatorPageKey),
  holiday: (pages, { tab = 0 }) => pages.open(holidayOverviewPageKey, holidaySections[tab] ?? 'festivals'),
  weather: pages => pages.open(weatherPageKey),
  schedule: pages => pages.open(upcomingPageKey),
  todo: pages => pages.open(modulePageKey, 'todo'),
  note: pages => pages.open(modulePageKey, 'note'),
  record: pages => pages.open(modulePageKey, 'record'),
  timetable: (_, { picture = null }, services) =>
    void openPhotoRecognition(
      services,
      Promise.resolve(picture),
      services.get(courseManagerKey).currentTimetable,
    ),
  cycle: (pages, { date = null }) => pages.open(cyclePageKey, date),
  help: pages => pages.open(settingsPageKey, 'help'),
  days_matter: (pages, { tab = 0 }) => pages.open(specialDaysPageKey, listedKinds[tab] ?? 'birthday'),
};

/** Opens the page of a link over the conversation, so that the way back leads there. */
export function openNavigationLink(services: Services, link: AnswerLink): void {
  openers[link.destination](services.get(pageOpenerKey), link, services);
}
