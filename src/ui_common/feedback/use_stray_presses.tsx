import { useEffect } from 'react';
import { usePageWindow } from '../look/use_screen.tsx';

/** In milliseconds and pixels: two presses so close to each other are meant for the same thing. */
const [pause, distance] = [500, 40];

const layers = '[role="dialog"], [role="menu"]';

interface PressInLayer {
  readonly event: MouseEvent;
  readonly behind: readonly (Element | null)[];
}

/** The second of two quick presses on 保存 reaches nothing that lay behind the form. */
export function useStrayPresses(): void {
  const { document } = usePageWindow();
  useEffect(() => {
    const listening = new AbortController();
    const options = { capture: true, signal: listening.signal };
    let last: PressInLayer | null = null;
    let isStray = false;
    const swallow = (event: MouseEvent) => {
      event.preventDefault();
      event.stopImmediatePropagation();
    };
    const click = (event: MouseEvent) => {
      // Those of keys have no place.
      if (event.detail === 0 || !(event.target instanceof Element)) return;
      const layer = event.target.closest(layers);
      isStray = last?.behind.includes(layer) === true && isNear(event, last.event);
      if (isStray) return swallow(event);
      const others = [...document.querySelectorAll(layers)].filter(other => other !== layer);
      // Who presses 返回 twice goes back two steps.
      const isAnswer = layer && !event.target.closest('header');
      last = isAnswer ? { event, behind: [null, ...others] } : null;
    };
    document.addEventListener('click', click, options);
    document.addEventListener('dblclick', event => isStray && swallow(event), options);
    return () => listening.abort();
  }, [document]);
}

function isNear(event: MouseEvent, before: MouseEvent): boolean {
  const way = Math.hypot(event.clientX - before.clientX, event.clientY - before.clientY);
  return event.timeStamp - before.timeStamp < pause && way < distance;
}
