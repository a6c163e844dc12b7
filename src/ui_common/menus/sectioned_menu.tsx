import CheckRounded from '@mui/icons-material/CheckRounded';
import Divider from '@mui/material/Divider';
import Menu from '@mui/material/Menu';
import MenuItem from '@mui/material/MenuItem';
import { type ElementType, Fragment, type KeyboardEvent, useId, useState } from 'react';
import { drawn } from '../dialogs/drawn.tsx';
import type { Layer } from '../dialogs/layer.ts';
import { useUncovered } from '../dialogs/use_uncovered.tsx';
import { cssColor } from '../look/color.ts';
import { scopeLook, usePaletteAround } from '../look/palette_scope.tsx';
import { TypedOption } from '../pickers/wheels/typed_option.ts';
import type { AnchoredMenuOptions, MenuSize } from './anchored_menu_layout.ts';
import type { Anchor, Point } from './menu_place.ts';
import type { MenuEntry, MenuSection } from './menu_section.ts';
import styles from './sectioned_menu.module.css';
import { useAnchoredLayout } from './use_anchored_layout.tsx';

type Sections = readonly MenuSection<() => void>[];

const run = (choose: () => void) => choose();

interface MenuProps {
  readonly layer: Layer;
  readonly sections: Sections;
  readonly onExited: () => void;
}

interface AnchoredMenuProps extends MenuProps {
  readonly anchor: Anchor;
  readonly options: AnchoredMenuOptions;
}

export function AnchoredMenu({ anchor, options, ...props }: AnchoredMenuProps) {
  const { left, top, opensUpwards, width, maxHeight } = useAnchoredLayout(anchor, options);
  return (
    <SectionedMenu {...props} point={{ left, top }} opensUpwards={opensUpwards} size={{ width, maxHeight }} />
  );
}

interface SectionedMenuProps extends MenuProps {
  readonly point: Point;
  readonly opensUpwards?: boolean;
  readonly size: MenuSize;
}

export function SectionedMenu({ layer, sections, onExited, point, opensUpwards, size }: SectionedMenuProps) {
  const hasIcons = sections.some(section => section.entries.some(entry => entry.icon));
  const [opener] = useState(() => document.activeElement ?? document.body);
  const [typed] = useState(() => new TypedOption());
  const palette = usePaletteAround(opener);
  useUncovered(layer.open);
  const { width, maxHeight } = size;
  const sizeStyle = {
    ...(width !== undefined && { width, minWidth: width, maxWidth: width }),
    ...(maxHeight !== undefined && {
      maxHeight: `min(${maxHeight}px, 100dvh - 16px - var(--cv-safe-top) - var(--cv-safe-bottom))`,
    }),
  };

  /**
   * Finds an entry by a number in it. The menu itself finds only how an entry begins, and a lunar year begins with its
   * name.
   */
  function findTyped(event: KeyboardEvent): void {
    const entries = [...event.currentTarget.querySelectorAll<HTMLElement>('[role^="menuitem"]')];
    const texts = entries.map(entry => entry.textContent);
    const found = typed.find(texts, event.key, event.timeStamp);
    if (found === null) return;
    event.stopPropagation();
    entries[found]?.focus();
  }

  return (
    <Menu
      {...(palette && scopeLook(palette))}
      className={styles.menu ?? ''}
      role="region"
      aria-label="菜单"
      open={layer.open}
      onClose={layer.dismiss}
      anchorReference="anchorPosition"
      anchorPosition={point}
      transformOrigin={{ horizontal: 'left', vertical: opensUpwards ? 'bottom' : 'top' }}
      marginThreshold={8}
      transitionDuration={{ enter: 120, exit: 80 }}
      // A right click beside the menu closes it, as a left one does.
      onContextMenu={event => {
        event.preventDefault();
        if (!(event.target instanceof Element && event.target.closest('[role="menu"]'))) layer.dismiss();
      }}
      slotProps={{
        paper: { className: styles.paper, style: sizeStyle },
        list: {
          component: 'div',
          className: styles.list,
          onKeyDownCapture: (event: KeyboardEvent) => {
            const hasControls = event.currentTarget.querySelector('button, input') !== null;
            // Tab reaches the controls that lie in or below the entries. Without any, it closes the menu.
            if (event.key === 'Tab' && hasControls) event.stopPropagation();
            if (!hasControls && /^\d$/.test(event.key)) findTyped(event);
          },
        },
        transition: { onExited },
      }}
    >
      {sections.map((section, index) => (
        // biome-ignore lint/suspicious/noArrayIndexKey: an open menu does not change.
        <Fragment key={index}>
          {index > 0 && <Divider className={styles.divider} />}
          <Section section={section} hasIcons={hasIcons} />
        </Fragment>
      ))}
    </Menu>
  );
}

function Section({
  section,
  hasIcons,
}: {
  readonly section: MenuSection<() => void>;
  readonly hasIcons: boolean;
}) {
  const titleId = useId();
  const title = section.title?.trim();
  return (
    // biome-ignore lint/a11y/useSemanticElements: a fieldset belongs into forms.
    <div role="group" aria-labelledby={title ? titleId : undefined}>
      {title && (
        <div id={titleId} className={styles.title}>
          {title}
        </div>
      )}
      {section.entries.map((entry, index) => (
        // biome-ignore lint/suspicious/noArrayIndexKey: an open menu does not change.
        <Entry key={index} entry={entry} hasIcons={hasIcons} />
      ))}
      {section.footer && <div className={styles.footer}>{drawn(() => section.footer?.(run))}</div>}
    </div>
  );
}

function Entry({ entry, hasIcons }: { readonly entry: MenuEntry<() => void>; readonly hasIcons: boolean }) {
  const { label, iconColor, destructive, selected, maxLines, trailing } = entry;
  const Icon = entry.icon as ElementType | undefined;
  return (
    <MenuItem
      component="div"
      role={selected === undefined ? 'menuitem' : 'menuitemradio'}
      selected={selected === true}
      disabled={entry.enabled === false}
      className={`${styles.entry} ${destructive ? styles.destructive : ''}`}
      onClick={entry.value}
    >
      {hasIcons && (
        <span
          className={styles.icon}
          style={iconColor === undefined ? undefined : { color: cssColor(iconColor) }}
        >
          {Icon && <Icon />}
        </span>
      )}
      <span className={styles.label} style={{ WebkitLineClamp: maxLines }}>
        {label}
      </span>
      {trailing ? drawn(() => trailing(run)) : selected && <CheckRounded className={styles.check} />}
    </MenuItem>
  );
}
