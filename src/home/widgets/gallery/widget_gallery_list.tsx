/*
 * Draws the widget catalog as nested sections and lets the user open any entry as a widget. The
 * list walks through groups, kinds and variants and makes one tile for each variant. A tile shows
 * the name of the size, a preview and a button; the button passes the kind and size to
 * `openWidgetWindow`. The list keeps no state, and a failure to open is dealt with inside the tile
 * where it happened.
 */
import AddToHomeScreenRounded from '@mui/icons-material/AddToHomeScreenRounded';
import Button from '@mui/material/Button';
import Typography from '@mui/material/Typography';
import { useContext } from 'react';
import { toastCenterKey } from '../../../ui_common/feedback/toast_center.ts';
import { ServicesContext } from '../../../ui_common/state/services_context.tsx';
import type { WidgetKind, WidgetSize } from '../kinds/widget_content.ts';
import { widgetSizes } from '../kinds/widget_sizes.ts';
import { openWidgetWindow } from '../window/open_widget_window.tsx';
import { widgetCatalog } from './widget_catalog.ts';
import styles from './widget_gallery_list.module.css';
import { WidgetPreview } from './widget_preview.tsx';

/** 添加小组件: all widgets, each in all of its sizes. */
export function WidgetGalleryList() {
  // The headings go from `h2` for a group to `h3` for a kind and `h4` in a tile, so that screen
  // readers can follow the nesting. A variant without a title takes that of its kind: 月历 in both
  // sizes, but 七日排班 and 整月排班 for the two of `arrange`.
  return (
    <div className={styles.list}>
      {widgetCatalog.map(group => (
        <section key={group.title} aria-label={group.title}>
          <Typography variant="h6" component="h2" className={styles.group}>
            {group.title}
          </Typography>
          {group.kinds.map(({ key, title, variants }) => (
            <section key={key} aria-label={title} className={styles.kind}>
              <Typography variant="subtitle1" component="h3">
                {title}
              </Typography>
              {variants.map(({ size, title: name = title }) => (
                <WidgetTile key={size} kind={key} size={size} name={name} />
              ))}
            </section>
          ))}
        </section>
      ))}
    </div>
  );
}

interface WidgetTileProps {
  readonly kind: WidgetKind;
  readonly size: WidgetSize;
  /**
   * Heard only in the label of the button; the visible heading of the tile is the name of the
   * size.
   */
  readonly name: string;
}

function WidgetTile({ kind, size, name }: WidgetTileProps) {
  const services = useContext(ServicesContext);
  const { label } = widgetSizes[size];
  // Catches its own errors, since nothing awaits the promise that a click handler returns. A
  // failed import or window would otherwise go unnoticed by the user.
  async function add() {
    try {
      await openWidgetWindow(services, kind, size);
    } catch (error) {
      console.error('[WidgetGallery]', error);
      services.get(toastCenterKey).showErrorToast('小组件没有打开，请重试');
    }
  }
  return (
    <div className={styles.tile}>
      <Typography variant="subtitle2" component="h4">
        {label}
      </Typography>
      <WidgetPreview kind={kind} size={size} />
      <Button
        className={styles.add}
        startIcon={<AddToHomeScreenRounded />}
        aria-label={`添加到桌面：${name} ${label}`}
        onClick={add}
      >
        添加到桌面
      </Button>
    </div>
  );
}
