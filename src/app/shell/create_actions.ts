import type { Services } from '../../app_state/services.ts';

/** What the create button makes on a tab. Tabs that are not named here make an event, as the calendar does. */
export const createActions: Readonly<Record<string, (services: Services) => void>> = {};
