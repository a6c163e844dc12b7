import { cloneElement, type HTMLAttributes, type ReactElement, type ReactNode, useId, useState } from 'react';
import { SystemClock } from '../../base/time/clock.ts';
import { keyboardFocus } from '../keyboard/keyboard_focus.ts';
import { useFetched } from '../state/use_fetched.tsx';
import { HintTiming } from './hint_timing.ts';
import type { HintPlace, HintViewProps } from './hint_view.tsx';

interface HintProps {
  /** The text of the hint. Without one there is no hint. */
  readonly title: ReactNode;
  readonly children: ReactElement<HTMLAttributes<HTMLElement>>;
  /** Whether the hint describes the child, which has a name of its own. Otherwise it also names the child. */
  readonly describeChild?: boolean;
  readonly placement?: 'bottom' | 'right';
  readonly enterDelay?: number;
  /** Whether neither the keyboard nor a finger brings the hint. */
  readonly isForMouseOnly?: boolean;
}

/** The times of all hints. Shared with `PartHints`, so that there is one hint at a time. */
export const timing = new HintTiming(new SystemClock());

export const fetchHintView = async () => (await import('./hint_view.tsx')).HintView;

/**
 * A short text that shows while the mouse or the focus rests on a control, or after a long press. The first page has
 * dozens of them, so one that was never shown is hardly more than its child.
 */
export function Hint(props: HintProps) {
  const { title, children, describeChild = false, placement, enterDelay, isForMouseOnly = false } = props;
  const id = useId();
  const [place, setPlace] = useState<HintPlace | null>(null);
  const isShown = Boolean(title && place?.isShown);
  const own = children.props;

  const draw = (control: HTMLElement, isTouched: boolean) => (isDue: boolean) => {
    // The page may have been left since the mouse came to rest.
    const shows = isDue && control.checkVisibility();
    setPlace(last => ((last?.isShown ?? false) === shows ? last : { control, isTouched, isShown: shows }));
  };
  const rest = (control: HTMLElement) => {
    if (title) timing.rest(control, draw(control, false), enterDelay);
  };
  const release = (control: HTMLElement) => {
    control.style.userSelect = '';
    timing.release(control);
  };

  const text = typeof title === 'string' && title !== '' ? title : undefined;
  const names = describeChild
    ? { 'aria-description': text, 'aria-describedby': isShown ? id : undefined }
    : { 'aria-label': text };
  const byMouse: HTMLAttributes<HTMLElement> = {
    onMouseEnter: after(own.onMouseEnter, event => rest(event.currentTarget)),
    // The hint would lie over what the press opens.
    onMouseDown: after(own.onMouseDown, event => timing.end(event.currentTarget)),
    onMouseLeave: after(own.onMouseLeave, event => timing.end(event.currentTarget)),
  };
  const byOthers: HTMLAttributes<HTMLElement> = {
    onFocus: after(own.onFocus, ({ target, currentTarget }) => {
      if (target.matches(keyboardFocus)) rest(currentTarget);
    }),
    onBlur: after(own.onBlur, ({ target, currentTarget }) => {
      // The control still has the focus when another window is used for a while.
      if (!target.matches(keyboardFocus)) timing.end(currentTarget);
    }),
    onTouchStart: after(own.onTouchStart, ({ currentTarget }) => {
      if (!title) return;
      // The long press would select the text of the control otherwise.
      currentTarget.style.userSelect = 'none';
      timing.press(currentTarget, draw(currentTarget, true), enterDelay);
    }),
    onTouchEnd: after(own.onTouchEnd, event => release(event.currentTarget)),
    onTouchCancel: after(own.onTouchCancel, event => release(event.currentTarget)),
  };
  return (
    <>
      {cloneElement(children, { ...names, ...own, ...byMouse, ...(isForMouseOnly ? {} : byOthers) })}
      {place && (
        <FetchedView
          id={id}
          title={title}
          placement={placement}
          place={{ ...place, isShown }}
          onEscape={() => timing.end(place.control)}
          setPlace={setPlace}
        />
      )}
    </>
  );
}

function after<E>(own: ((event: E) => void) | undefined, then: (event: E) => void): (event: E) => void {
  return event => {
    own?.(event);
    then(event);
  };
}

export function FetchedView(props: HintViewProps) {
  const View = useFetched(fetchHintView, true);
  return View && <View {...props} />;
}
