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
  // Fetched ahead: the caret is to stand in the title at once when the user wants to type.
  useEffect(() => {
    // A fetch that fails is no matter: the app may just be ending, and whoever opens a form asks again and hears of it
    // then.
    const waiting = requestIdleCallback(() => fetchForms().catch(() => {}));
    return () => cancelIdleCallback(waiting);
  }, []);
  return null;
}
