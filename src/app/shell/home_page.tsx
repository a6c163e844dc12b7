/*
 * Draws the started app around one HomePageState, which holds the open tab, the opened ones and
 * the layout; the components here read it and hand presses, scrolls and keys back to it. An opened
 * tab stays mounted behind the current one, so that switching is a change of visibility. Views
 * that the first frame can do without are fetched later, some on a condition and the others one by
 * one in idle time. The tab bar factors, shared through the services, decide when the create
 * button goes or stops taking presses.
 */
import AddRounded from '@mui/icons-material/AddRounded';
import Fab from '@mui/material/Fab';
import { Activity, type ComponentType, memo, useContext, useEffect, useRef, useState } from 'react';
import { AssistantHost } from '../../ai/panel/assistant_host.tsx';
import { tabBarFactorsKey } from '../../app_state/tab_bar_factors.ts';
import { arrangedCardsKey } from '../../calendar_ui/almanac_tab/arranged_cards.ts';
import { calendarPagesKey } from '../../calendar_ui/page/calendar_pages.ts';
import { ItemPanelHost } from '../../calendar_ui/panel/item_panel_host.tsx';
import { ItemEditorHost } from '../../editing/open/item_editor_host.tsx';
import { FileActionsHost } from '../../exchange/file_actions_host.tsx';
import { PickingButton } from '../../exchange/share/picking_button.tsx';
import { fetchMonthCards } from '../../home/month_cards/provide_month_cards.tsx';
import { fetchLayerView } from '../../ui_common/dialogs/presenter_host.tsx';
import { useEndOnBack } from '../../ui_common/dialogs/use_end_on_back.tsx';
import { overPage } from '../../ui_common/drag/under_pointer.tsx';
import { fetchLoadingView } from '../../ui_common/feedback/loading_overlay_host.tsx';
import { fetchHintView, Hint } from '../../ui_common/hints/hint.tsx';
import { createKeys } from '../../ui_common/keyboard/create_keys.ts';
import { useTypedAhead } from '../../ui_common/keyboard/use_typed_ahead.tsx';
import { TwoPaneLayout } from '../../ui_common/layout/two_pane_layout.tsx';
import { PageBackgroundLayer } from '../../ui_common/look/pictures/page_background_layer.tsx';
import { usePhoneLayout, usePhoneRail } from '../../ui_common/look/use_phone_layout.tsx';
import { useHingeSplit } from '../../ui_common/look/use_screen.tsx';
import { PageBoundary } from '../../ui_common/pages/page_boundary.tsx';
import { PullMark } from '../../ui_common/scroll/pull_to_refresh.tsx';
import { idleAfterFirstFrame } from '../../ui_common/state/first_frame.tsx';
import { ServicesContext, useService } from '../../ui_common/state/services_context.tsx';
import { useFetched } from '../../ui_common/state/use_fetched.tsx';
import { useNotifier } from '../../ui_common/state/use_notifier.tsx';
import { useViewState } from '../../ui_common/state/use_view_state.tsx';
import styles from './home_page.module.css';
import { type HomePageProps, HomePageState } from './home_page.ts';
import { fetchSearchViews, useSearchKeys } from './home_search.tsx';
import { HomeTabBar } from './home_tab_bar.tsx';
import { fetchPageOverHome } from './opened_pages.tsx';
import { tabPages } from './pages.tsx';
import { PlaceholderPage } from './placeholder_page.tsx';
import { RefreshByHand } from './refresh_by_hand.ts';
import { SideRail } from './side_rail.tsx';
import { useCreateKeys } from './use_create_keys.tsx';

/** Fetches what opens links. It knows all forms, for which the first page does not wait. */
async function fetchLaunchHost(): Promise<ComponentType<{ readonly home: HomePageState }>> {
  // The import starts only after this wait. Until it is done Launches is empty, and the page is
  // drawn without it.
  await idleAfterFirstFrame();
  return (await import('../launch/launch_host.tsx')).LaunchHost;
}
/**
 * Each TabBody asks for this by itself. The module loader keeps what it has loaded, so further
 * tabs cause no second download.
 */
const fetchTodayPane = async () => (await import('./today_pane.tsx')).TodayPane;
const fetchTips = async () => (await import('../tips/first_use_tips.tsx')).FirstUseTips;
/** Fetches what a press on a month opens. */
const fetchMonthPanels = () =>
  Promise.all([
    import('../../calendar_ui/day/day_event_list.tsx'),
    import('../../calendar_ui/almanac_tab/side_menu.tsx'),
    import('../../month_grid/small/year_month_panel.tsx'),
  ]);

/** The root of the started app: its tabs and their pages, in a phone's layout or a wide one. */
export function HomePage() {
  const services = useContext(ServicesContext);
  // The layout is read at each render and handed over as a prop. HomePageState compares it with
  // its own copy and moves the tabs along when they differ.
  const props: HomePageProps = { services, tabs: tabPages, usePhoneLayout: usePhoneLayout() };
  // The constructor already shows the default tab, so even the first render has one id in
  // openedTabIds.
  const home = useViewState(HomePageState, props);
  const searchButton = useRef<HTMLButtonElement>(null);
  const content = useRef<HTMLElement>(null);
  // Made in the initializer of useState, so that one object serves all renders. Created in the
  // body, it would be a new one each time.
  const [refresh] = useState(() => new RefreshByHand(services));
  // If 'calendar' is on the phone's bar and 'almanac' is not, a link to 'almanac' stores
  // 'calendar' as the way back. Going back then opens 'calendar', which clears the extra tab and
  // so ends this state.
  useEndOnBack(home.hasWayBack, () => home.goBack());
  // Only the side rail fills searchButton. On a phone it stays null, and the search opens in the
  // page's own field.
  useSearchKeys(home, searchButton);
  useCreateKeys(home);
  useTypedAhead();
  const hasRail = usePhoneRail();
  // Taken from the state and not from the prop: this value changes in the same update as the tabs,
  // so that no render pairs the tabs of one layout with the frame of the other.
  const isPhone = home.usePhoneLayout;
  const hasBar = isPhone && !hasRail;
  const Launches = useFetched(fetchLaunchHost, true);
  // Decided once, so that no tips come in the middle of some work when the window becomes narrow.
  const [hadBar] = useState(hasBar);
  // Fetching depends on hadBar, drawing also on hasBar. A phone that is turned on its side loses
  // the tips and gets them again when turned back, while a window that started wide never has
  // them.
  const Tips = useFetched(fetchTips, hadBar);
  const factors = useService(tabBarFactorsKey);
  const isCovered = useNotifier(factors.isCovered);
  // A month over the whole page needs its last row, so the create button goes.
  const isMonthTall = useNotifier(factors.tabBarAlmanacFactor, () => factors.tabBarAlmanacFactor.value < 0.1);
  const monthCards = useService(arrangedCardsKey);
  const isMonthArranged = useNotifier(monthCards, () => monthCards.isEditing);
  // The hook has to stay on the left of &&. On the right it would be skipped on the other tabs,
  // and React needs the same hooks in each render.
  const isPicking = useNotifier(useService(calendarPagesKey).isPicking) && home.currentTabId === 'calendar';
  // The almanac's two reasons count only while it is the open tab. Its page stays mounted when
  // hidden, and the values it leaves behind must not take the button from other tabs.
  const hidesCreateButton =
    isPicking || (home.currentTabId === 'almanac' && (isMonthTall || isMonthArranged));

  // Fetched ahead, so that the first menu, dialog, page or tab opens without a wait.
  useEffect(() => {
    // The order here is the order of fetching, with the tabs' pages last. The async wrapper gives
    // a promise even for a tab without fetchPage, which the catch below relies on.
    const parts = [
      ...[fetchMonthCards, fetchMonthPanels, fetchLayerView, fetchPageOverHome, fetchLoadingView],
      ...[fetchHintView, fetchSearchViews],
      ...[...tabPages.values()].map(tab => async () => tab.fetchPage?.()),
    ];
    const fetchNext = async () => {
      for (const fetchPart of parts) {
        // One part at a time: what the page itself still fetches, and whoever is at work in it, comes first.
        await idleAfterFirstFrame();
        // A failure is told when the user opens that part, which asks again. The app may just be ending.
        await fetchPart().catch(() => {});
      }
    };
    // Not awaited, as an effect cannot wait. With no dependencies the round runs once per mount,
    // not again when the tab or the layout changes.
    void fetchNext();
  }, []);

  // Scroll events do not bubble, so main listens in the capture phase to hear the scrolling
  // elements inside the pages. A wheel turn at 1000 ms makes a scroll at 1100 count as done by
  // hand, which hides the bar; one at 1400 without a further turn is ignored if the bar is fully
  // shown. Activity keeps the state and the DOM of hidden pages but ends their effects until they
  // are shown again.
  return (
    <PageBackgroundLayer
      enabled={home.showsPicture}
      className={hasRail ? `${styles.home} ${styles.onSide}` : styles.home}
    >
      {!isPhone && <SideRail home={home} searchButton={searchButton} />}
      <main
        ref={content}
        className={hasBar ? `${styles.content} ${styles.belowBar}` : styles.content}
        onTouchMoveCapture={() => home.movedByHand()}
        onWheelCapture={() => home.movedByHand()}
        onScrollCapture={() => home.pageScrolled()}
      >
        {home.openedTabIds.map(id => (
          <Activity key={id} mode={id === home.currentTabId ? 'visible' : 'hidden'}>
            <TabBody id={id} />
          </Activity>
        ))}
        <PullMark area={content} floats onRefresh={isPhone ? () => refresh.run() : undefined} />
      </main>
      {home.showsCreateButton && !hidesCreateButton && (
        <Hint title={isPhone ? '' : createKeys} describeChild>
          <Fab
            className={hasBar ? styles.createOverBar : styles.create}
            variant="extended"
            color="primary"
            size={isPhone ? 'medium' : 'large'}
            inert={isCovered}
            {...{ [overPage]: '' }}
            data-tip="create"
            aria-keyshortcuts={createKeys}
            onClick={() => home.createForCurrentTab()}
          >
            <AddRounded />
            {isPhone ? '新建' : '新建日程'}
          </Fab>
        </Hint>
      )}
      {isPicking && (
        <PickingButton
          className={hasBar ? styles.createOverBar : styles.create}
          size={isPhone ? 'medium' : 'large'}
        />
      )}
      {isPhone && <HomeTabBar home={home} isRail={hasRail} isCovered={isCovered} />}
      <ItemPanelHost />
      <ItemEditorHost />
      <FileActionsHost />
      <AssistantHost />
      {Launches && <Launches home={home} />}
      {hasBar && Tips && <Tips home={home} />}
    </PageBackgroundLayer>
  );
}

/**
 * The id is the only prop and also the key of the tab, so memo spares all opened pages a render
 * whenever HomePage renders for a factor, a picking or a switch of tabs.
 */
const TabBody = memo(function TabBody({ id }: { readonly id: string }) {
  // Can be undefined: selectTab accepts any id among the tabs without looking for a page, unlike
  // openModule. The placeholder stands in then.
  const Page = tabPages.get(id)?.Page;
  // Fetched only once the screen is split by a hinge. Until it has arrived the layout gets no
  // second pane.
  const TodayPane = useFetched(fetchTodayPane, useHingeSplit() !== null);
  return (
    <TwoPaneLayout second={TodayPane && <TodayPane />}>
      {Page ? (
        <PageBoundary>
          <Page />
        </PageBoundary>
      ) : (
        <PlaceholderPage id={id} />
      )}
    </TwoPaneLayout>
  );
});
