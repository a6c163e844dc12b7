/*
 * Draws a textarea together with a copy of its text, hidden from screen readers, in which the
 * recognised words carry the style of their kind. The controller holds the text: each change goes
 * to it, and its revision makes the field render again. While an input method is composing, a
 * further copy repeats the text up to the composition and underlines what is being composed.
 */
import { useForkRef } from '@mui/material/utils';
import { type ChangeEvent, Fragment, type ReactNode, type Ref, useState } from 'react';
import { collapseLineBreaks } from '../../base/text/line_breaks.ts';
import { isEnter } from '../../ui_common/keyboard/enter_key.ts';
import { putCaretAtEnd } from '../../ui_common/keyboard/put_caret_at_end.tsx';
import { useNotifier } from '../../ui_common/state/use_notifier.tsx';
import type { SmartDateTextController } from './smart_date_text_controller.ts';
import styles from './smart_title_field.module.css';

interface SmartTitleFieldProps {
  readonly title: SmartDateTextController;
  readonly placeholder: string;
  /** The name of the field; without it the placeholder. */
  readonly label?: string;
  readonly onEnter?: () => void;
  readonly autoFocus?: boolean;
  readonly readOnly?: boolean;
  readonly ref?: Ref<HTMLTextAreaElement>;
}

/** A title that lights up the words which give its item a date. Grows with its text; its font is that of its place. */
export function SmartTitleField({
  title,
  placeholder,
  label = placeholder,
  onEnter,
  ref,
  ...field
}: SmartTitleFieldProps) {
  useNotifier(title.revision);
  const [composed, setComposed] = useState<{ start: number; text: string } | null>(null);
  const change = ({ target, nativeEvent }: ChangeEvent<HTMLTextAreaElement>) => {
    const { value, selectionEnd } = target;
    title.onTextChanged(value, 'isComposing' in nativeEvent && nativeEvent.isComposing === true);
    // While composing, the controller keeps the value as it is, so the textarea is left alone here
    // and the composition is not disturbed.
    if (title.text === value) return;
    // Line breaks were pasted. React would put the cursor at the end.
    target.value = title.text;
    // Only the part before the cursor is collapsed: its length is the cursor's new place, however
    // much the breaks behind it shrink.
    const cursor = collapseLineBreaks(value.slice(0, selectionEnd)).length;
    target.setSelectionRange(cursor, cursor);
  };
  return (
    <span className={styles.field}>
      <textarea
        {...field}
        ref={useForkRef(ref, putCaretAtEnd)}
        rows={1}
        className={styles.input}
        aria-label={label}
        placeholder={placeholder}
        enterKeyHint="send"
        value={title.text}
        onChange={change}
        onCompositionStart={event => setComposed({ start: event.currentTarget.selectionStart, text: '' })}
        onCompositionUpdate={({ data }) => setComposed(known => known && { ...known, text: data })}
        onCompositionEnd={event => {
          // Until now the text was only kept. Handing it over once more without the composing flag
          // has its dates read.
          setComposed(null);
          title.onTextChanged(event.currentTarget.value);
        }}
        onKeyDown={event => {
          if (!isEnter(event)) return;
          // Keeps the textarea from adding a line break, even where no onEnter was given.
          event.preventDefault();
          onEnter?.();
        }}
      />
      <span aria-hidden className={styles.text}>
        {title.text === '' ? <span className={styles.room}>{placeholder}</span> : litText(title)}
      </span>
      {composed && (
        <span aria-hidden className={styles.composed}>
          {title.text.slice(0, composed.start)}
          <u>{composed.text}</u>
        </span>
      )}
    </span>
  );
}

/**
 * Cuts the text at the spans, which must be in order and apart. With spans 0–2 and 4–6 in eight
 * characters, the pieces are 0–2 lit, 2–4 plain, 4–6 lit, and 6–8 plain as the rest. Without spans
 * the rest is the whole text.
 */
function litText({ text, spans }: SmartDateTextController): ReactNode {
  const pieces = spans.map(({ start, end, kind }, index) => (
    <Fragment key={start}>
      {text.slice(spans[index - 1]?.end ?? 0, start)}
      <span className={styles[kind]}>{text.slice(start, end)}</span>
    </Fragment>
  ));
  return [...pieces, text.slice(spans.at(-1)?.end ?? 0)];
}
