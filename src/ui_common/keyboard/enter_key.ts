interface KeyPress {
  readonly key: string;
  readonly nativeEvent: { readonly isComposing: boolean };
}

/**
 * Enter as the user's decision, not the one that ends the typing of a Chinese word. For fields that stand in no form;
 * forms are submitted by the browser, which knows the difference.
 */
export function isEnter({ key, nativeEvent }: KeyPress): boolean {
  return key === 'Enter' && !nativeEvent.isComposing;
}
