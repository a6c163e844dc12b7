import type { ComponentType } from 'react';
import type { PageKey } from '../../app_state/page_opener.ts';
import type { Services } from '../../app_state/services.ts';

/**
 * A page that `PageOpener` opens over the home page. A file named `*.page.tsx` exports a list of them as `pages` and is
 * found by itself; it is read at every start, so the page itself is a `fetchedPage`.
 */
export interface RegisteredPage {
  readonly name: string;
  readonly title: string | ((input: unknown) => string);
  /** The size of the page's dialog in the wide layout; on a phone it fills the screen. */
  readonly width: number;
  readonly height: number;
  /** Whether the dialog is lower when there is less to show. */
  readonly fitsContent?: boolean;
  readonly Page: ComponentType<{ readonly input: unknown }>;
  /** Buttons beside the title. */
  readonly Actions?: ComponentType;
  /** Whether the page draws title and buttons itself, and closes through `PageFrame`. */
  readonly hasOwnHeader?: boolean;
}

interface PageForm<Input> extends Omit<RegisteredPage, 'name' | 'title' | 'Page'> {
  /** The title, which may name what the page is opened with. */
  readonly title: string | ((input: Input) => string);
  readonly Page: ComponentType<{ readonly input: Input }>;
}

/** The size of all pages that 工具箱 opens, so that nothing moves when the user goes from one tool to another. */
export const toolPageSize = { width: 640, height: 720 };

/** Registers a page under its key. It gets what the key is opened with. */
export function registerPage<Input>(
  { name }: PageKey<Input>,
  { title, Page, ...form }: PageForm<Input>,
): RegisteredPage {
  return {
    ...{ name, ...form },
    title: title as RegisteredPage['title'],
    Page: Page as ComponentType<{ readonly input: unknown }>,
  };
}

/**
 * The page behind a tab. A file named `*.tab.tsx` exports it as `tab` and is found by itself, in the same way. Until a
 * tab has a page it shows its name.
 */
export interface RegisteredTab {
  readonly id: string;
  readonly Page: ComponentType;
  /**
   * Fetches a page that has a file of its own. Called when there is time, so that the first press on the tab need not
   * wait.
   */
  readonly fetchPage?: () => Promise<unknown>;
  /** What the create button makes there. Without it there is no such button. */
  readonly create?: (services: Services) => void;
  /** What a press on the tab does that is shown already, on a phone's bar. */
  readonly returnToStart?: (services: Services) => void;
  /**
   * The hint of the search field, such as 搜索待办, for a `SearchedPage`: 搜索 narrows the page itself. Without it, 搜索 opens
   * the search of the whole calendar.
   */
  readonly searchHint?: string;
}
