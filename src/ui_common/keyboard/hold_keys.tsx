/** A field that takes longer than this does not come any more. */
const longestWait = 10_000;

let endHolding = () => {};

/**
 * For a press that opens a field to type in: what is typed until that has the focus stands in it then. Whatever else the user
 * does ends it.
 */
export function holdKeys(): void {
  endHolding();
  const holding = new AbortController();
  const listen = { capture: true, signal: holding.signal };
  const timer = setTimeout(() => endHolding(), longestWait);
  endHolding = () => {
    clearTimeout(timer);
    holding.abort();
  };

  let text = '';
  window.addEventListener(
    'keydown',
    event => {
      const { key, ctrlKey, metaKey, altKey } = event;
      if (key === 'Escape' || key === 'Tab' || isField(document.activeElement)) return endHolding();
      if ([...key].length > 1 || ctrlKey || metaKey || altKey) return;
      // A blank would press the button again.
      event.preventDefault();
      event.stopPropagation();
      text += key;
    },
    listen,
  );
  window.addEventListener('pointerdown', () => endHolding(), listen);
  window.addEventListener(
    'focusin',
    ({ target: field }) => {
      if (!isField(field)) return;
      endHolding();
      // Its view is still being drawn.
      if (text !== '') queueMicrotask(() => insert(field, text));
    },
    listen,
  );
}

type Field = HTMLInputElement | HTMLTextAreaElement;

function isField(target: EventTarget | null): target is Field {
  return target instanceof HTMLInputElement || target instanceof HTMLTextAreaElement;
}

/** As if it had been typed there. */
function insert(field: Field, text: string): void {
  field.setRangeText(text, field.selectionStart ?? 0, field.selectionEnd ?? 0, 'end');
  field.dispatchEvent(new InputEvent('input', { bubbles: true, inputType: 'insertText', data: text }));
}
