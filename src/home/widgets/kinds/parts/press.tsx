import { type ComponentProps, createContext, useContext } from 'react';
import type { WidgetTarget } from '../widget_content.ts';
import styles from './press.module.css';

/** Opens what was pressed on a widget. Null when the widget is only to be looked at. */
export const OpenContext = createContext<((target: WidgetTarget) => void) | null>(null);

interface PressProps extends ComponentProps<'button'> {
  readonly target: WidgetTarget;
}

/** A part of a widget that opens something in the app when it is pressed. */
export function Press({ target, className = '', ...props }: PressProps) {
  const open = useContext(OpenContext);
  if (!open) {
    const { children, style, 'aria-current': current } = props;
    return <span {...{ className, style, children }} aria-current={current} />;
  }
  return (
    <button
      type="button"
      {...props}
      className={`${styles.press} ${className}`}
      onClick={() => open(target)}
    />
  );
}
