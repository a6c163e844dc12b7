import { type RefCallback, useState } from 'react';

/**
 * As the `ref` of a text area that has the focus from the start: who finds a text there goes on behind it. The browser
 * would put the caret before it. One that `isOld` is selected, so that typing takes its place.
 */
export function useFirstCaret(isOld: boolean): RefCallback<HTMLTextAreaElement> {
  // As it was at first: the caret stays where the user has put it since.
  const [place] = useState(() => (isOld ? selectText : putCaretAtEnd));
  return place;
}

function selectText(field: HTMLTextAreaElement | null): void {
  field?.select();
}

function putCaretAtEnd(field: HTMLTextAreaElement | null): void {
  if (field?.value) field.setSelectionRange(field.value.length, field.value.length);
}
