interface KeyPress {
  readonly key: string;
  readonly nativeEvent: { readonly isComposing: boolean };
}

/**
 * Whether Enter is the user's decision, and does not only end the typing of a Chinese word. For fields that stand in no
 * form; forms are submitted by the browser, which knows the difference.
 */
export function isEnter({ key, nativeEvent }: KeyPress): boolean {
  return key === 'Enter' && !nativeEvent.isComposing;
}
