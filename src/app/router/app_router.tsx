import { deviceKey } from '../../app_state/device_services.ts';
import type { LaunchTargets } from '../../app_state/launch_targets.ts';
import { pageOpenerKey } from '../../app_state/page_opener.ts';
import type { Services } from '../../app_state/services.ts';
import { reportFeatureAction, usageEventsKey } from '../../app_state/usage_events.ts';
import { withTimeLimit } from '../../base/async/time_limit.ts';
import type { DateTime } from '../../base/time/date_time.ts';
import { itemEditorKey } from '../../events/operations/item_editor.ts';
import { openItemByIdKey } from '../../events/range/item_opener.ts';
import type { PickedFile } from '../../platform/files.ts';
import { findTool } from '../../tools/page/tools.tsx';
import { openLayersKey } from '../../ui_common/dialogs/open_layers.ts';
import type { HomePageState } from '../shell/home_page.ts';
import { isDesktopModule } from '../shell/home_tabs.ts';
import { type AppLink, readAppLink } from './app_link.ts';
import { findLinkedItem, specialDayKindOf } from './linked_items.ts';

type Open = () => unknown;

/** Names that mean the day when the link has a date. */
const namesOfDays = ['almanac', 'event', 'holiday'];
const openingTime = 1_000;

/** Opens each part of the app by its name or a link, through `PageOpener`, the tabs and the forms that are there. */
export class AppRouter implements LaunchTargets {
  constructor(
    private readonly services: Services,
    private readonly home: HomePageState,
  ) {}

  openModule(id: string): boolean {
    return this.home.openModule(id);
  }

  openFeature(name: string, day?: DateTime): boolean {
    const tool = findTool(name, this.services);
    tool?.open(this.services.get(pageOpenerKey), this.services.get(deviceKey).clock.today, day);
    return tool !== null;
  }

  async handleDeepLink(text: string): Promise<boolean> {
    const link = readAppLink(text);
    const open = link && (await this.findTarget(link));
    if (open) await this.openAlone(open);
    return open !== null;
  }

  /** Opens links from outside. What they name and the app does not know leads to 月历. */
  async handleWidgetOpenUrl(text: string): Promise<void> {
    const link = readAppLink(text);
    if (!link) return;
    const open = await this.findTarget(link);
    this.report(link);
    await this.openAlone(open ?? (() => this.openModule('almanac')));
  }

  /** Shows the events of a calendar file over the calendar. Resolves when that is closed. */
  async openFile(file: PickedFile, onShown: () => void): Promise<void> {
    const { importFile } = await import('../../exchange/import/import_file.tsx');
    const makeRoom = async () => (await this.leaveAll()) && this.openModule('calendar');
    await importFile(this.services, file, { from: 'openedFile', makeRoom, onShown });
  }

  /** Opens something in place of whatever lies over the tabs, unless the user wants to stay there. */
  private async openAlone(open: Open): Promise<void> {
    if (await this.leaveAll()) await open();
  }

  private leaveAll(): Promise<boolean> {
    return this.services.get(openLayersKey).leaveAll(this.services.get(deviceKey).clock);
  }

  private async findTarget(link: AppLink): Promise<Open | null> {
    for (const name of link.names) {
      const open = await this.findByName(name, link);
      if (open) return open;
    }
    return null;
  }

  private async findByName(name: string, { isForNewItem, itemId, day }: AppLink): Promise<Open | null> {
    const { services, home } = this;
    if (isForNewItem) return () => this.untilSeen(() => this.openCreateForm(name));
    const item = itemId && (await findLinkedItem(services, name, { itemId, day }));
    if (item) return () => services.get(openItemByIdKey)(item);
    if (day && namesOfDays.includes(name)) return () => home.showDate(day);
    const module = name === 'event' ? 'almanac' : name;
    // All other tabs are tools as well, and open as such.
    if (isDesktopModule(module)) return home.props.tabs.has(module) ? () => home.openModule(module) : null;
    const hasTool = findTool(name, services) !== null;
    return hasTool ? () => this.openFeature(name, day ?? undefined) : null;
  }

  /**
   * Opens a form and waits until it is seen. It may first be fetched, and the next link has to find it: else one form
   * would lie over the other.
   */
  private async untilSeen(open: Open): Promise<void> {
    const { clock } = this.services.get(deviceKey);
    const seen = new Promise<void>(resolve => {
      const end = this.services.get(openLayersKey).listen(() => {
        end();
        resolve();
      });
    });
    open();
    // A form that opens within its tab makes no layer, and is there by then.
    await withTimeLimit(clock, openingTime, seen).catch(() => {});
  }

  /** Opens the form for a new item: that of the tab of this name, else of a special day or an event. */
  private async openCreateForm(name: string): Promise<void> {
    const { services, home } = this;
    const create = home.props.tabs.get(name)?.create;
    const kind = specialDayKindOf(name);
    if (create && home.openModule(name)) {
      create(services);
    } else if (kind) {
      const { showSpecialDayEditor } = await import('../../special_days/form/show_special_day_editor.tsx');
      void showSpecialDayEditor(services, { kind });
    } else {
      void services.get(itemEditorKey).showEventEditor();
    }
  }

  private report({ widgetType, isForNewItem }: AppLink): void {
    if (widgetType === null) return;
    const action = isForNewItem ? 'open_create' : 'open_content';
    reportFeatureAction(this.services.get(usageEventsKey), 'system_widget', action, widgetType);
  }
}
