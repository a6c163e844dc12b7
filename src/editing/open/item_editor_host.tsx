import { useContext, useEffect, useLayoutEffect } from 'react';
import { itemEditorKey } from '../../events/operations/item_editor.ts';
import { ServicesContext } from '../../ui_common/state/services_context.tsx';
import { ItemEditors } from './item_editors.ts';

const fetchForms = () => import('./show_form.tsx');

/** Shows the forms of items over whatever is open. Stands once, on the home page. */
export function ItemEditorHost() {
  const services = useContext(ServicesContext);
  useLayoutEffect(() => {
    const editors = services.get(itemEditorKey);
    if (!(editors instanceof ItemEditors)) return;
    editors.showForm = async (editor, anchor) => (await fetchForms()).showForm(services, editor, anchor);
  }, [services]);
  // The caret is to stand in the title at once when the user wants to type.
  useEffect(() => {
    // Whoever opens a form asks again, and hears of it then: the app may just be ending.
    const waiting = requestIdleCallback(() => fetchForms().catch(() => {}));
    return () => cancelIdleCallback(waiting);
  }, []);
  return null;
}
