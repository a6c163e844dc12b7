import createCache from '@emotion/cache';
import type { Cancel } from '../../base/time/clock.ts';
import { theme } from './theme.tsx';

/**
 * The cache that takes Material UI's styles. It puts them into a layer, so that they give way to any rule of our own
 * style sheets, and each style into a sheet of its own. Where a rule for some media or a layer joins a sheet that is
 * there, the browser takes the fonts for changed, and lays out the whole page anew.
 */
export const controlStyles = createCache({ key: 'mui' });

const { insert, sheet: ownSheet } = controlStyles;
let rules = '';
ownSheet.insert = rule => {
  rules += rule;
};
controlStyles.insert = (selector, style, sheet, isKept) => {
  insert(selector, style, sheet, isKept);
  if (rules) addToLayer(rules);
  rules = '';
};

/** Adds the variables of the theme as they are: to have them parsed and hashed by Material UI costs each start 6 ms. */
export function addThemeVariables(): Cancel {
  const blocks = theme.generateStyleSheets().flatMap(sheet => Object.entries(sheet));
  const texts = blocks.map(([selector, variables]) => {
    const declarations = Object.entries(variables).map(([name, value]) => `${name}:${value}`);
    return `${selector}{${declarations.join(';')}}`;
  });
  const added = addToLayer(texts.join(''));
  return () => {
    document.adoptedStyleSheets = document.adoptedStyleSheets.filter(sheet => sheet !== added);
  };
}

/** The text of each sheet, which the browser does not give back as it was written. */
const written = new WeakMap<CSSStyleSheet, string>();

/** The documents of small windows. */
const otherPages = new Set<Document>();

/** Gives another document all styles of the page, also those that come later. */
export function shareControlStyles(page: Document): Cancel {
  addSheet(page, document.adoptedStyleSheets.map(sheet => written.get(sheet) ?? '').join(''));
  otherPages.add(page);
  return () => otherPages.delete(page);
}

/** Adds a sheet to a document. It must be made for that document, and can be used in no other. */
export function addSheet(page: Document, text: string): CSSStyleSheet {
  const { CSSStyleSheet } = page.defaultView ?? window;
  const sheet = new CSSStyleSheet();
  sheet.replaceSync(text);
  written.set(sheet, text);
  page.adoptedStyleSheets.push(sheet);
  return sheet;
}

function addToLayer(text: string): CSSStyleSheet {
  const layer = `@layer mui{${text}}`;
  for (const page of otherPages) addSheet(page, layer);
  return addSheet(document, layer);
}
