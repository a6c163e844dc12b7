/*
 * Lists the shift plans with a search, a switch for the calendar and ways into the editor. The
 * page keeps only the search words itself; the plans come from the arrange manager on each render,
 * and its revision brings the redraw after a change. A card opens the editor or passes its switch
 * to setShiftPlanEnabled, which asks where needed and then writes through the same manager.
 */
import AddRounded from '@mui/icons-material/AddRounded';
import CalendarMonthOutlined from '@mui/icons-material/CalendarMonthOutlined';
import SearchOffRounded from '@mui/icons-material/SearchOffRounded';
import SearchRounded from '@mui/icons-material/SearchRounded';
import WorkHistoryOutlined from '@mui/icons-material/WorkHistoryOutlined';
import Button from '@mui/material/Button';
import Fab from '@mui/material/Fab';
import { useContext, useState } from 'react';
import type { Services } from '../../../app_state/services.ts';
import { shortened } from '../../../base/text/shortened.ts';
import { EmptyState } from '../../../ui_common/cards/empty_state.tsx';
import { presenterKey } from '../../../ui_common/dialogs/presenter.ts';
import { storedOrTold } from '../../../ui_common/feedback/stored_or_told.ts';
import { PageHeader } from '../../../ui_common/pages/page_header.tsx';
import { SearchField } from '../../../ui_common/pickers/search_field.tsx';
import { CompactSwitch } from '../../../ui_common/rows/compact_switch.tsx';
import { CvAppBarActionButton } from '../../../ui_common/rows/cv_app_bar_action_button.tsx';
import { HighlightedText } from '../../../ui_common/rows/highlighted_text.tsx';
import { NamedRowButton } from '../../../ui_common/rows/named_row_button.tsx';
import { ServicesContext } from '../../../ui_common/state/services_context.tsx';
import { useNotifier } from '../../../ui_common/state/use_notifier.tsx';
import type { ShiftPlan } from '../plan/shift_plan.ts';
import { openShiftPlanEditor } from '../shift_pages.ts';
import { arrangeManagerKey } from '../store/arrange_manager.ts';
import styles from './shift_plan_list_page.module.css';
import { shiftPlanInitial, shiftPlanRange, shiftPlanSummary } from './shift_plan_texts.ts';

/** 排班管理: all plans, and which of them is on the calendar. */
export function ShiftPlanListPage() {
  const services = useContext(ServicesContext);
  const manager = services.get(arrangeManagerKey);
  useNotifier(manager.revision);
  /** The words of the search. Null while the user does not search. */
  const [search, setSearch] = useState<string | null>(null);
  // Null and blank words both give an empty query, while the header still tells them apart: ''
  // shows an open search field, null the title. Spaces around the words do not count, so " 早班 "
  // searches for "早班".
  const query = search?.trim() ?? '';
  const plans = manager.searchPlans(query);
  // Without a plan the editor opens for a new one.
  const create = () => openShiftPlanEditor(services);
  // An empty list has two meanings. With a query nothing matched, and the query is shown as the
  // hint; without one there are no plans yet. That last case has its own create button, so the
  // floating one is left out there and shown in the others.
  return (
    <div className={styles.page}>
      {search === null ? (
        <PageHeader title="排班管理">
          <CvAppBarActionButton
            icon={<SearchRounded />}
            tooltip="搜索"
            size={44}
            onClick={() => setSearch('')}
          />
        </PageHeader>
      ) : (
        <PageHeader title={<SearchField hint="搜索排班" value={search} onChange={setSearch} autoFocus />}>
          <Button onClick={() => setSearch(null)}>取消</Button>
        </PageHeader>
      )}
      <p className={styles.hint}>
        <CalendarMonthOutlined />
        这里启用的排班会显示在主日历中
      </p>
      {plans.length > 0 ? (
        <ul className={styles.plans} aria-label="排班">
          {plans.map(plan => (
            <PlanCard key={plan.id} plan={plan} query={query} />
          ))}
        </ul>
      ) : query ? (
        <EmptyState icon={SearchOffRounded} text="没有匹配的排班" hint={query} />
      ) : (
        <EmptyState
          icon={WorkHistoryOutlined}
          text="暂无排班"
          hint="还没有可用的排班"
          action={{ label: '新建排班', run: create }}
        />
      )}
      {(plans.length > 0 || query !== '') && (
        <Fab variant="extended" color="primary" className={styles.create} onClick={create}>
          <AddRounded />
          新建排班
        </Fab>
      )}
    </div>
  );
}

/**
 * The switch stands beside the row button, not inside it, so that using it does not open the
 * editor as well. Its value comes from the plan, so it moves only once the plan itself has
 * changed.
 */
function PlanCard({ plan, query }: { readonly plan: ShiftPlan; readonly query: string }) {
  const services = useContext(ServicesContext);
  const { name, enable } = plan;
  return (
    <li className={enable ? `${styles.plan} ${styles.enabled}` : styles.plan}>
      <ShiftPlanAvatar name={name} />
      <NamedRowButton
        name={<HighlightedText text={name} query={query} />}
        details={[shiftPlanRange(plan), shiftPlanSummary(plan)]}
        onClick={() => openShiftPlanEditor(services, plan)}
      />
      <span className={styles.switch}>
        <CompactSwitch
          value={enable}
          onChange={on => setShiftPlanEnabled(services, plan, on)}
          label={`在主日历启用${name}`}
        />
      </span>
    </li>
  );
}

/**
 * Hidden from screen readers, as the full name follows right after it.
 */
function ShiftPlanAvatar({ name }: { readonly name: string }) {
  return (
    <span className={styles.initial} aria-hidden="true">
      {shiftPlanInitial(name)}
    </span>
  );
}

/**
 * Shows a plan on the calendar, or hides it. There is one at most: whoever switches on a second one may expect both,
 * and is asked first.
 */
async function setShiftPlanEnabled(services: Services, { id, name }: ShiftPlan, on: boolean): Promise<void> {
  const plans = services.get(arrangeManagerKey);
  // Read at the moment of the switch, not taken from the rendered list, which a search may have
  // narrowed so that the active plan is not in it.
  const shown = plans.activePlan;
  // Only replacing another plan needs a question. Switching off, switching on while none is shown,
  // or switching on the plan already shown goes straight to the store.
  if (on && shown && shown.id !== id) {
    // The order matters: the plan to be shown comes first, the one to be hidden second. Switching
    // from 早班 to 夜班 asks 换成「夜班」？ and names 「早班」 in the message.
    const [next, former] = [name, shown.name].map(text => `「${shortened(text, 20)}」`);
    const isSure = await services.get(presenterKey).showConfirmDialog({
      title: `换成${next}？`,
      message: `日历上一次只显示一个排班。${former}的班次会从日历上隐藏，包括过去的；排班本身会保留，可以随时换回来。`,
      confirmLabel: '换成这个',
    });
    // Nothing has been written yet, so declining leaves both plans as they were.
    if (!isSure) return;
  }
  // Both writes run inside storedOrTold, so their outcome is handled in one place. enableOnly gets
  // just the id and does not rely on the plan read before the dialog. Switching off changes the
  // plan that updatePlan hands in, not the one on the card, so that only enable differs.
  await storedOrTold(services, async () => {
    if (on) await plans.enableOnly(id);
    else await plans.updatePlan(id, plan => plan.copyWith({ enable: false }));
  });
}
