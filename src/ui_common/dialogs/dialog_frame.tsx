import HelpOutlineRounded from '@mui/icons-material/HelpOutlineRounded';
import Button from '@mui/material/Button';
import Dialog from '@mui/material/Dialog';
import { type CSSProperties, type ReactNode, useId, useState } from 'react';
import { useOutsideLink } from '../links/use_outside_link.tsx';
import type { Box } from '../look/screen_layout.ts';
import { useCompactScreen } from '../look/use_screen.tsx';
import type { Anchor } from '../menus/menu_place.ts';
import { useAnchoredLayout } from '../menus/use_anchored_layout.tsx';
import { DialogButtons } from './dialog_buttons.tsx';
import styles from './dialog_frame.module.css';
import { KeepOpenContext } from './keep_open.tsx';
import type { Layer } from './layer.ts';
import { useDragToClose } from './use_drag_to_close.tsx';

interface DialogFrameProps {
  readonly layer: Layer;
  readonly onExited: () => void;
  /** Also the name that a screen reader says. */
  readonly title: string;
  /** Stands in place of the title; null leaves the place empty. */
  readonly header?: ReactNode;
  readonly titleGap?: number | undefined;
  readonly helpAddress?: string | undefined;
  readonly actions?: ReactNode;
  readonly width?: number | undefined;
  readonly height?: number | undefined;
  readonly isSheetOnPhones?: boolean;
  /** Where it opens on a wide window, in place of the middle. */
  readonly anchor?: Anchor | undefined;
  readonly growsDownwards?: boolean;
  readonly isAlert?: boolean;
  readonly children: ReactNode;
}

/** Below that, a popover opens above its control if there is more room. */
const leastPopoverHeight = 320;

/**
 * The frame of all dialogs. A window that becomes narrow or wide changes its form, and what was typed in it stays.
 */
export function DialogFrame(props: DialogFrameProps) {
  const { layer, title, header, titleGap = 20, helpAddress, actions, width, height, anchor } = props;
  const isCompact = useCompactScreen();
  const form = isCompact && props.isSheetOnPhones ? 'sheet' : anchor ? 'popover' : 'dialog';
  // On a device with a hinge a dialog opens on the side where the user is.
  const [opener] = useState(() => anchor ?? document.activeElement ?? document.body);
  const place = useAnchoredLayout(opener, {
    width,
    maxHeight: Number.POSITIVE_INFINITY,
    alignStart: true,
    leastHeight: leastPopoverHeight,
  });
  const drag = useDragToClose(layer.dismiss);
  const contentId = useId();

  const sizes: Record<typeof form, CSSProperties> = {
    sheet: {},
    dialog: { width, height },
    popover: {
      left: place.left,
      width: place.width,
      maxHeight: place.maxHeight,
      ...(place.opensUpwards ? { bottom: `calc(100% - ${place.top}px)` } : { top: place.top }),
    },
  };
  return (
    <Dialog
      open={layer.open}
      onClose={event => {
        if (!isSecondPress(event)) layer.dismiss();
      }}
      maxWidth={false}
      {...(props.isAlert && { role: 'alertdialog', 'aria-describedby': contentId })}
      className={layer.open ? '' : styles.leaving}
      transitionDuration={{ enter: 160, exit: 120 }}
      slotProps={{
        transition: { onExited: props.onExited },
        backdrop: { invisible: form === 'popover' },
        container: {
          className: `${styles.container} ${form === 'dialog' && props.growsDownwards ? styles.growing : ''}`,
          style: form === 'popover' ? {} : paneStyle(place.pane),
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
          {helpAddress && <HelpLink address={helpAddress} />}
        </header>
      ) : (
        header
      )}
      <div id={contentId} className={styles.content}>
        <KeepOpenContext value={layer.keepOpen}>{props.children}</KeepOpenContext>
      </div>
      {actions && <DialogButtons>{actions}</DialogButtons>}
    </Dialog>
  );
}

/** Of a double press the first one has opened the dialog; the second falls beside it. */
function isSecondPress(event: object): boolean {
  return 'detail' in event && typeof event.detail === 'number' && event.detail > 1;
}

/** Keeps to one side of a hinge. */
function paneStyle(pane: Box | null): CSSProperties {
  if (!pane) return {};
  const { left, top, right, bottom } = pane;
  return { position: 'absolute', left, top, width: right - left, height: bottom - top };
}

function HelpLink({ address }: { readonly address: string }) {
  const openLink = useOutsideLink();
  return (
    <Button href={address} onClick={openLink} startIcon={<HelpOutlineRounded />} className={styles.help}>
      查看帮助
    </Button>
  );
}
