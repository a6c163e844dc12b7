import { deviceKey } from '../../app_state/device_services.ts';
import { type PageOpener, pageOpenerKey } from '../../app_state/page_opener.ts';
import { Services } from '../../app_state/services.ts';
import { dayMarksOf } from '../../calendar_ui/day/day_marks_of.ts';
import { ItemPanels, itemPanelsKey } from '../../calendar_ui/panel/item_panels.ts';
import { lessonDetailsKey } from '../../courses/lessons/lesson_details.ts';
import { type ItemEditor, itemEditorKey } from '../../events/operations/item_editor.ts';
import { itemOpenerKey } from '../../events/range/item_opener.ts';
import { todoTicksKey } from '../../events/todo_toggle/todo_ticks.ts';
import { dayMarkSourcesKey } from '../../month_grid/cell/day_marks.ts';
import { TodoCompletion } from '../../todos/actions/todo_completion.ts';
import { OpenLayers, openLayersKey } from '../../ui_common/dialogs/open_layers.ts';
import { Presenter, presenterKey } from '../../ui_common/dialogs/presenter.ts';
import { ToastCenter, toastCenterKey } from '../../ui_common/feedback/toast_center.ts';

/** Opens something in the main window. Null when the user wants to stay with what is open there. */
export type LeadToMain = <T>(open: () => T | Promise<T>) => Promise<T | null>;

interface SmallCalendarServices {
  readonly services: Services;
  readonly lead: LeadToMain;
}

/**
 * The services of the small calendar: the same data as those of the app, but questions and messages of its own.
 * Whatever opens a page, an item or a form leads to the main window, which `showMain` brings forward.
 */
export function smallCalendarServices(main: Services, showMain: () => void): SmallCalendarServices {
  const { clock } = main.get(deviceKey);
  const lead: LeadToMain = async open => {
    showMain();
    // Text that was typed in the main window is worth a question first.
    return (await main.get(openLayersKey).leaveAll(clock)) ? open() : null;
  };
  const layers = new OpenLayers();
  const services = new Services(main);
  const panels = new ItemPanels(services);
  panels.overPage = item => void lead(() => main.get(itemPanelsKey).showInfo(item));
  services
    .provide(openLayersKey, layers)
    .provide(presenterKey, new Presenter(layers))
    .provide(toastCenterKey, new ToastCenter(clock, () => null))
    .provide(pageOpenerKey, pagesOfMain(main.get(pageOpenerKey), lead))
    .provide(itemPanelsKey, panels)
    .provide(itemOpenerKey, {
      openItem: (item, _, day) => void lead(() => main.get(itemOpenerKey).openItem(item, undefined, day)),
    })
    .provide(itemEditorKey, formsOfMain(main.get(itemEditorKey), lead))
    .provide(lessonDetailsKey, {
      open: (key, { anchor, ...options } = {}) =>
        void lead(() => main.get(lessonDetailsKey).open(key, options)),
    })
    .provide(todoTicksKey, new TodoCompletion(services))
    .provide(dayMarkSourcesKey, dayMarksOf(services));
  return { services, lead };
}

function pagesOfMain(pages: PageOpener, lead: LeadToMain): PageOpener {
  return {
    canOpen: key => pages.canOpen(key),
    open: (key, ...input) => void lead(() => pages.open(key, ...input)),
    openTab: id => void lead(() => pages.openTab?.(id)),
  };
}

function formsOfMain(forms: ItemEditor, lead: LeadToMain): ItemEditor {
  const saved = async (form: () => Promise<boolean>) => (await lead(form)) === true;
  return {
    showEventEditor: ({ anchor, ...input } = {}) => saved(() => forms.showEventEditor(input)),
    createFromCommonReminder: input => saved(() => forms.createFromCommonReminder(input)),
    editViewEntry: item => saved(() => forms.editViewEntry(item)),
    canEdit: item => forms.canEdit(item),
  };
}
