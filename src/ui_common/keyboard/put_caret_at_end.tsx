/**
 * The `ref` of a text area that has the focus from the start: puts the caret behind the text that stands there. The
 * browser would put it before the text.
 */
export function putCaretAtEnd(field: HTMLTextAreaElement | null): void {
  if (field?.value) field.setSelectionRange(field.value.length, field.value.length);
}
