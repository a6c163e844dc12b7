import Dialog from '@mui/material/Dialog';
import { type CSSProperties, type ReactNode, useId, useState } from 'react';
import { shortened } from '../../base/text/shortened.ts';
import { paneStyle } from '../layout/opened_pane.tsx';
import { scopeLook, usePaletteAround } from '../look/palette_scope.tsx';
import { useCompactScreen } from '../look/use_screen.tsx';
import type { MenuLayout } from '../menus/anchored_menu_layout.ts';
import type { Anchor } from '../menus/menu_place.ts';
import { type AnchoredLayout, useAnchoredLayout } from '../menus/use_anchored_layout.tsx';
import { DialogButtons } from './dialog_buttons.tsx';
import styles from './dialog_frame.module.css';
import { KeepOpenContext } from './keep_open.tsx';
import type { Layer } from './layer.ts';
import { useDragToClose } from './use_drag_to_close.tsx';
import { useUncovered } from './use_uncovered.tsx';

interface DialogFrameProps {
  readonly layer: Layer;
  readonly onExited: () => void;
  /** The title, which a screen reader also says as the name of the dialog. */
  readonly title: string;
  /** What stands in place of the title; null leaves the place empty. */
  readonly header?: ReactNode;
  /** A button at the end of the title. */
  readonly titleButton?: ReactNode;
  readonly titleGap?: number | undefined;
  readonly actions?: ReactNode;
  readonly width?: number | undefined;
  /** The height of a frame whose content fills it and scrolls within itself. */
  readonly filledHeight?: number | undefined;
  readonly isSheetOnPhones?: boolean;
  /** The control at which the dialog opens on a wide window, in place of the middle. */
  readonly anchor?: Anchor | undefined;
  readonly isDimming?: boolean;
  readonly growsDownwards?: boolean;
  readonly staysOnOutsidePress?: boolean | undefined;
  readonly isAlert?: boolean;
  readonly children: ReactNode;
}

/** Longer titles are cut: one that quotes a pasted name must leave room for the question. */
export const longestTitle = 80;
/** With less room than this below its control, a popover opens above it if there is more room. */
const leastPopoverHeight = 320;
/** The height of a form with its dates unfolded. */
const grownHeight = 700;
const popoverMargin = 8;

/**
 * The frame of all dialogs. A window that becomes narrow or wide changes its form, and what was typed in it stays.
 */
export function DialogFrame(props: DialogFrameProps) {
  const { layer, header, titleGap = 20, actions, width, anchor, filledHeight } = props;
  const title = shortened(props.title, longestTitle);
  const isCompact = useCompactScreen();
  const form = isCompact && props.isSheetOnPhones ? 'sheet' : anchor ? 'popover' : 'dialog';
  // On a device with a hinge, a dialog opens on the side of the control that was pressed.
  const [opener] = useState(() => anchor ?? document.activeElement ?? document.body);
  const palette = usePaletteAround(opener);
  const place = useAnchoredLayout(opener, {
    width,
    maxHeight: Number.POSITIVE_INFINITY,
    alignStart: true,
    // A popover that grows may need the whole height, and would cover its control.
    isBeside: props.growsDownwards,
    leastHeight: props.growsDownwards ? 0 : leastPopoverHeight,
  });
  const drag = useDragToClose(layer.dismiss);
  const contentId = useId();
  useUncovered(layer.open);

  const sizes: Record<typeof form, CSSProperties> = {
    sheet: filledHeight === undefined ? {} : { height: '100%' },
    dialog: { width, height: filledHeight },
    popover: { left: place.left - (place.pane?.left ?? 0), width: place.width, height: filledHeight },
  };
  return (
    <Dialog
      {...(palette && scopeLook(palette))}
      open={layer.open}
      data-darkens={(layer.open && form !== 'popover') || undefined}
      onClose={(_, reason) => {
        if (reason !== 'backdropClick' || !props.staysOnOutsidePress) layer.dismiss();
      }}
      onInput={({ nativeEvent }) => {
        // Ticks and sliders send the same event, but nothing was typed there.
        if (nativeEvent instanceof InputEvent) layer.noteTyping();
      }}
      maxWidth={false}
      {...(props.isAlert && { role: 'alertdialog', 'aria-describedby': contentId })}
      className={layer.open ? '' : styles.leaving}
      transitionDuration={{ enter: 160, exit: 120 }}
      slotProps={{
        transition: { onExited: props.onExited },
        backdrop:
          form === 'popover' && props.isDimming
            ? { className: styles.dimmed ?? '' }
            : { invisible: form === 'popover' },
        container: {
          className: `${styles.container} ${containerClass(form, place, props.growsDownwards)}`,
          style: {
            ...paneStyle(place.pane),
            ...(form === 'popover' && roomBeside(place, props.growsDownwards)),
          },
        },
        paper: {
          className: `${styles.frame} ${styles[form]}`,
          style: sizes[form],
          'aria-label': title,
          'aria-labelledby': undefined,
        },
      }}
    >
      {form === 'sheet' && <div className={styles.handle} {...drag} />}
      {header === undefined ? (
        <header className={styles.title} style={{ marginBottom: titleGap }} {...(form === 'sheet' && drag)}>
          <h2>{title}</h2>
          {props.titleButton && <span className={styles.titleButton}>{props.titleButton}</span>}
        </header>
      ) : (
        header
      )}
      <div
        id={contentId}
        className={filledHeight === undefined ? styles.content : `${styles.content} ${styles.filled}`}
      >
        <KeepOpenContext value={layer.keepOpen}>{props.children}</KeepOpenContext>
      </div>
      {actions && <DialogButtons>{actions}</DialogButtons>}
    </Dialog>
  );
}

function containerClass(form: string, { opensUpwards }: MenuLayout, grows = false): string | undefined {
  if (form === 'popover') return opensUpwards ? styles.risen : styles.sliding;
  return form === 'dialog' && grows ? styles.sliding : undefined;
}

/** The room between the edge of the window and a popover. One that grows leaves as much room as it needs to unfold. */
function roomBeside({ top, opensUpwards, pane }: AnchoredLayout, grows = false): CSSProperties {
  const above = `${top - (pane?.top ?? 0) - popoverMargin}px - var(--cv-safe-top)`;
  const room = opensUpwards
    ? `calc(100% - ${2 * popoverMargin}px - (${above}))`
    : `clamp(0px, ${above}, 100% - ${grows ? grownHeight : 0}px)`;
  return { '--room': room, paddingInline: 0 } as CSSProperties;
}
