import { type ComponentProps, type ReactNode, useId, useRef, useState } from 'react';
import { keyboardFocus } from '../keyboard/keyboard_focus.ts';
import { FetchedView, timing } from './hint.tsx';
import type { HintPlace } from './hint_view.tsx';

interface PartHintsProps extends ComponentProps<'div'> {
  /** A selector for the parts that have a hint. */
  readonly parts: string;
  /** Gives the hint of a part, when it is about to show. */
  readonly hintOf: (part: HTMLElement) => ReactNode;
}

/**
 * The hints of many small things that have names of their own, such as the days of a month. They come by mouse and
 * keyboard, not by touch.
 */
export function PartHints({ parts, hintOf, children, ...props }: PartHintsProps) {
  const id = useId();
  const rested = useRef<HTMLElement>(null);
  const [place, setPlace] = useState<HintPlace | null>(null);

  /** Takes the hint away. It only comes back after the mouse or the focus was elsewhere. */
  function end(): void {
    if (rested.current) timing.end(rested.current);
  }

  function restOn(target: EventTarget | null): void {
    const part = target instanceof Element ? target.closest<HTMLElement>(parts) : null;
    if (part === rested.current) return;
    end();
    rested.current = part;
    if (!part) return;
    timing.rest(part, isDue => {
      const isShown = isDue && part.checkVisibility();
      setPlace(last => (last || isShown ? { control: part, isTouched: false, isShown } : null));
    });
  }

  return (
    // biome-ignore lint/a11y/noStaticElementInteractions: it only watches where mouse and focus rest.
    <div
      {...props}
      onMouseOver={({ target }) => restOn(target)}
      onMouseLeave={() => restOn(null)}
      onMouseDown={end}
      onFocus={({ target }) => target.matches(keyboardFocus) && restOn(target)}
      onBlur={() => restOn(null)}
    >
      {children}
      {place && (
        <FetchedView
          id={id}
          title={hintOf(place.control)}
          placement={undefined}
          place={place}
          onEscape={end}
          setPlace={setPlace}
        />
      )}
    </div>
  );
}
