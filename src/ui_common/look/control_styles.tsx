import createCache from '@emotion/cache';
import { theme } from './theme.tsx';

/**
 * Where Material UI's styles go: into a layer, so that they give way to any rule of our own style sheets. Each has a
 * sheet of its own. Where a rule for some media or a layer joins a sheet that is there, the browser takes the fonts for
 * changed, and lays out the whole page anew.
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

/** As they are: to have them parsed and hashed by Material UI costs each start 6 ms. */
export function addThemeVariables(): () => void {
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

function addToLayer(text: string): CSSStyleSheet {
  const sheet = new CSSStyleSheet();
  sheet.replaceSync(`@layer mui{${text}}`);
  document.adoptedStyleSheets.push(sheet);
  return sheet;
}
