interface TypedText {
  readonly currentTarget: { readonly value: string };
  readonly nativeEvent: object;
}

/** What a field for a number holds after a key: only digits, unless an input method is still at work. */
export function typedDigits({ currentTarget: { value }, nativeEvent }: TypedText): string {
  const isComposing = 'isComposing' in nativeEvent && nativeEvent.isComposing === true;
  return isComposing ? value : digitsOf(value);
}

/** The digits of a text, also those of Chinese input methods: １２. */
export function digitsOf(text: string): string {
  return text.normalize('NFKC').replace(/\D/g, '');
}
