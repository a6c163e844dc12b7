/** The first page shows no item yet. */
export const fetchItemPanel = async () => (await import('./item_panel.tsx')).ItemPanel;
