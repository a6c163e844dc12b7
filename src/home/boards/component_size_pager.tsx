import ChevronLeftRounded from '@mui/icons-material/ChevronLeftRounded';
import ChevronRightRounded from '@mui/icons-material/ChevronRightRounded';
import { type ReactNode, useEffect, useState } from 'react';
import { CvAppBarActionButton } from '../../ui_common/rows/cv_app_bar_action_button.tsx';
import { TabController } from '../../ui_common/segments/tab_controller.ts';
import { TabPages } from '../../ui_common/segments/tab_pages.tsx';
import { type CardSize, cardSpans } from './card_size.ts';
import styles from './component_size_pager.module.css';
import { FittedPreview } from './fitted_preview.tsx';

interface ComponentSizePagerProps {
  /** The class of each card. */
  readonly className: string | undefined;
  readonly sizes: readonly CardSize[];
  readonly size: CardSize;
  readonly expandsWithContent?: boolean;
  readonly preview: (size: CardSize) => ReactNode;
  readonly onChange: (size: CardSize) => void;
}

/** Shows a card in all of its sizes. A swipe leads from one to the next. */
export function ComponentSizePager(props: ComponentSizePagerProps) {
  const { className, sizes, size, expandsWithContent = false, preview, onChange } = props;
  const place = sizes.indexOf(size);
  const [controller] = useState(() => new TabController(place));
  useEffect(
    () =>
      controller.index.listen(() => {
        const turned = sizes[controller.index.value];
        if (turned) onChange(turned);
      }),
    [controller, sizes, onChange],
  );
  const turnTo = (next: number) => (sizes[next] ? () => controller.moveTo(next) : undefined);
  return (
    <>
      <div className={className}>
        <TabPages
          controller={controller}
          pages={sizes.map(shown => ({
            label: cardSpans[shown].label,
            content: <FittedPreview scrolls={shown === 'extraLarge'}>{preview(shown)}</FittedPreview>,
          }))}
        />
      </div>
      <div className={styles.sizes}>
        {sizes.length > 1 && (
          <CvAppBarActionButton
            icon={<ChevronLeftRounded />}
            tooltip="上一个尺寸"
            onClick={turnTo(place - 1)}
          />
        )}
        {sizes.length > 1 && (
          <span aria-hidden className={styles.dots}>
            {sizes.map(shown => (
              <i key={shown} data-shown={shown === size || undefined} />
            ))}
          </span>
        )}
        <span aria-live="polite">{expandsWithContent ? '随内容展开' : cardSpans[size].label}</span>
        {sizes.length > 1 && (
          <CvAppBarActionButton
            icon={<ChevronRightRounded />}
            tooltip="下一个尺寸"
            onClick={turnTo(place + 1)}
          />
        )}
      </div>
    </>
  );
}
