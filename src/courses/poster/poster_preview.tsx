import type { CSSProperties, Ref } from 'react';
import { CourseExportImage, type Poster } from './course_export_image.tsx';
import { posterHeight, posterWidth } from './poster_layout.ts';
import styles from './poster_preview.module.css';

interface PosterPreviewProps extends Poster {
  /** Gets the poster itself, which has its full size. */
  readonly ref?: Ref<HTMLDivElement> | undefined;
}

/** The poster as large as there is room for it. */
export function PosterPreview({ ref, ...poster }: PosterPreviewProps) {
  const size = {
    '--poster-width': posterWidth(poster.options),
    '--poster-height': posterHeight(poster.term, poster.options),
  } as CSSProperties;
  return (
    <div className={styles.frame} style={size}>
      <div className={styles.poster}>
        <CourseExportImage ref={ref} {...poster} />
      </div>
    </div>
  );
}
