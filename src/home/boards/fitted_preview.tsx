import { type ReactNode, useLayoutEffect, useRef } from 'react';
import { WithSamplePlan } from '../cards/days/sample_plan.tsx';
import styles from './fitted_preview.module.css';

interface FittedPreviewProps {
  /** Whether a preview that is too high scrolls, instead of being made smaller. */
  readonly scrolls?: boolean;
  readonly children: ReactNode;
}

/** Shows something to be looked at only, at its own size or as large as there is room. */
export function FittedPreview({ scrolls = false, children }: FittedPreviewProps) {
  const room = useRef<HTMLDivElement>(null);
  const frame = useRef<HTMLDivElement>(null);
  const content = useRef<HTMLDivElement>(null);

  useLayoutEffect(() => {
    const [outer, box, inner] = [room.current, frame.current, content.current];
    if (!outer || !box || !inner) return;
    const fit = () => {
      const { offsetWidth: width, offsetHeight: height } = inner;
      const scale = Math.min(
        1,
        outer.clientWidth / width,
        scrolls ? Number.POSITIVE_INFINITY : outer.clientHeight / height,
      );
      Object.assign(box.style, { width: `${width * scale}px`, height: `${height * scale}px` });
      inner.style.scale = `${scale}`;
    };
    const observer = new ResizeObserver(fit);
    observer.observe(outer);
    observer.observe(inner);
    return () => observer.disconnect();
  }, [scrolls]);

  return (
    <div className={styles.ground}>
      <div ref={room} className={`${styles.room} ${scrolls ? styles.scrolls : ''}`}>
        <div ref={frame} className={styles.frame}>
          <div ref={content} inert className={styles.content}>
            <WithSamplePlan>{children}</WithSamplePlan>
          </div>
        </div>
      </div>
    </div>
  );
}
