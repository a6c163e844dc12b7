import { useEffect } from 'react';

/** Milliseconds that typed letters wait for a field. Those typed earlier were meant for nothing. */
const patience = 5_000;

/**
 * Keeps what is typed before its field is there. Whoever opens a form or a search types at once, and the field gets the
 * letters as soon as it has the focus. A press, or any other key, means something else.
 */
export function useTypedAhead(): void {
  useEffect(() => {
    let typed = '';
    let lastTime = 0;
    const forget = () => {
      typed = '';
    };
    const keep = (event: KeyboardEvent) => {
      const { key, ctrlKey, metaKey, altKey, target, timeStamp } = event;
      if (key === 'Shift' || key === 'CapsLock') return;
      const isFluent = typed !== '' && timeStamp - lastTime < 1_000;
      // A blank alone presses what has the focus.
      const isText = key.length === 1 && !ctrlKey && !metaKey && !altKey && (key !== ' ' || isFluent);
      if (!isText || isEditable(target) || isMenu(target)) {
        forget();
        return;
      }
      if (key === ' ') event.preventDefault();
      typed += key;
      lastTime = timeStamp;
    };
    const handOver = ({ target, timeStamp }: FocusEvent) => {
      const text = timeStamp - lastTime < patience ? typed : '';
      if (!isEditable(target)) return;
      forget();
      // The text is inserted once the caret has its place, and before the next letter.
      if (text !== '' && isTextField(target)) queueMicrotask(() => insertText(target, text));
    };
    const listening = new AbortController();
    const options = { capture: true, signal: listening.signal };
    window.addEventListener('keydown', keep, options);
    window.addEventListener('pointerdown', forget, options);
    window.addEventListener('focusin', handOver, options);
    return () => listening.abort();
  }, []);
}

const withoutText = '[type=checkbox], [type=radio], [type=range], [type=button], [type=file], [type=color]';

function isEditable(target: EventTarget | null): boolean {
  if (!(target instanceof HTMLElement)) return false;
  return target.isContentEditable || target.matches(`input:not(${withoutText}), textarea`);
}

/** Whether letters lead to an entry of a menu or list there. */
function isMenu(target: EventTarget | null): boolean {
  return target instanceof Element && target.closest('[role=menu], [role=listbox]') !== null;
}

/** Whether the field has a caret. Those for numbers and dates have none. */
function isTextField(target: EventTarget | null): target is HTMLInputElement | HTMLTextAreaElement {
  const isField = target instanceof HTMLInputElement || target instanceof HTMLTextAreaElement;
  return isField && target.selectionStart !== null;
}

function insertText(field: HTMLInputElement | HTMLTextAreaElement, text: string): void {
  const { selectionStart, selectionEnd } = field;
  field.setRangeText(text, selectionStart ?? 0, selectionEnd ?? 0, 'end');
  field.dispatchEvent(new InputEvent('input', { bubbles: true, data: text, inputType: 'insertText' }));
}
