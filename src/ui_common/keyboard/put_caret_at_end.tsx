/**
 * As the `ref` of a text area that has the focus from the start: who finds a text there goes on behind it. The browser
 * would put the caret before it.
 */
export function putCaretAtEnd(field: HTMLTextAreaElement | null): void {
  if (field?.value) field.setSelectionRange(field.value.length, field.value.length);
}
