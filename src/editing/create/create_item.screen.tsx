import { useContext } from 'react';
import type { NewItemInput } from '../../events/operations/item_editor.ts';
import { showFormDialog } from '../../form_parts/drafts/show_form_dialog.tsx';
import { OpenedSample } from '../../form_parts/opened_sample.tsx';
import type { RegisteredScreen } from '../../ui_common/gallery/registered_screen.ts';
import { ServicesContext } from '../../ui_common/state/services_context.tsx';
import { createItemDialog } from '../open/show_form.tsx';
import { CreateItemState } from './create_item.ts';

function Opened(input: NewItemInput) {
  const services = useContext(ServicesContext);
  const panel = new CreateItemState(services, input);
  return <OpenedSample open={() => showFormDialog(services, createItemDialog(panel))} />;
}

export const screen: RegisteredScreen = {
  title: '新建',
  views: {
    // Without any input the form starts on its first tab, the event.
    日程: () => <Opened />,
    待办: () => <Opened tab="todo" text="交水费" />,
  },
};
