/*
 * Registers the calendar, the list of plans and the plan form under their page keys. The page
 * components come through dynamic imports inside fetchedPage, while the button for the calendar's
 * actions is imported directly.
 */
import { fetchedPage } from '../../ui_common/pages/fetched_page.tsx';
import { registerPage, toolPageSize } from '../../ui_common/pages/registered_page.tsx';
import { ManagePlansButton } from './calendar/manage_plans_button.tsx';
import { shiftCalendarPageKey, shiftPlanEditorPageKey, shiftPlanListPageKey } from './shift_pages.ts';

const Calendar = fetchedPage(
  async () => (await import('./calendar/shift_calendar_page.tsx')).ShiftCalendarPage,
);

const PlanList = fetchedPage(async () => (await import('./list/shift_plan_list_page.tsx')).ShiftPlanListPage);

const PlanEditor = fetchedPage(
  async () => (await import('./editor/shift_plan_editor_page.tsx')).ShiftPlanEditorPage,
);

export const pages = [
  registerPage(shiftCalendarPageKey, {
    title: '排班日历',
    ...toolPageSize,
    Page: Calendar,
    Actions: ManagePlansButton,
  }),
  registerPage(shiftPlanListPageKey, {
    title: '排班管理',
    width: 560,
    height: 640,
    Page: PlanList,
    hasOwnHeader: true,
  }),
  registerPage(shiftPlanEditorPageKey, {
    // Only null means a new plan; a plan that is not stored yet has id 0 and would still get the
    // title for editing.
    title: planId => (planId === null ? '新建排班' : '编辑排班'),
    width: 560,
    height: 760,
    Page: PlanEditor,
    hasOwnHeader: true,
  }),
];
