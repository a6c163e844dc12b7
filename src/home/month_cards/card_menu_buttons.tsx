import ArrowDownwardRounded from '@mui/icons-material/ArrowDownwardRounded';
import ArrowUpwardRounded from '@mui/icons-material/ArrowUpwardRounded';
import RemoveCircleOutlineRounded from '@mui/icons-material/RemoveCircleOutlineRounded';
import SettingsOutlined from '@mui/icons-material/SettingsOutlined';
import Button from '@mui/material/Button';
import { SegmentedButtonGroup } from '../../ui_common/segments/segmented_button_group.tsx';
import type { MonthCardItem, MonthCardLayout } from '../boards/card_board.ts';
import { type CardSize, cardSpans } from '../boards/card_size.ts';
import styles from './card_menu_buttons.module.css';

/** What the user wants to do with a card, or the size that it is to have. */
export type CardChange = 'add' | 'configure' | 'before' | 'after' | 'hide' | CardSize;

interface CardMenuButtonsProps {
  readonly board: MonthCardLayout;
  readonly card: MonthCardItem;
  readonly isTaken: (size: CardSize) => boolean;
  readonly onChoose: (change: CardChange) => void;
}

/** The menu of a card on phones, with buttons as large as a thumb wants them. */
export function CardMenuButtons({ board, card, isTaken, onChoose }: CardMenuButtonsProps) {
  const { title, sizes, isConfigurable } = board.kinds[card.kind];
  const place = board.items.indexOf(card);
  return (
    <div className={styles.options}>
      {sizes.length > 1 && (
        <section>
          <h3>尺寸</h3>
          <SegmentedButtonGroup
            expand
            label="尺寸"
            height={40}
            value={card.size}
            options={sizes.map(size => {
              const { label } = cardSpans[size];
              return {
                value: size,
                label,
                tooltip: isTaken(size) ? `与已添加的${label}${title}交换位置` : '',
              };
            })}
            onChange={onChoose}
          />
          {sizes.some(isTaken) && <p>选择已添加的尺寸时，两张卡片会交换位置</p>}
        </section>
      )}
      <div className={styles.moves}>
        <Button
          variant="outlined"
          startIcon={<ArrowUpwardRounded />}
          disabled={place <= 0}
          onClick={() => onChoose('before')}
        >
          向前移动
        </Button>
        <Button
          variant="outlined"
          startIcon={<ArrowDownwardRounded />}
          disabled={place === board.items.length - 1}
          onClick={() => onChoose('after')}
        >
          向后移动
        </Button>
      </div>
      <footer className={styles.footer}>
        <Button color="inherit" startIcon={<RemoveCircleOutlineRounded />} onClick={() => onChoose('hide')}>
          移除小组件
        </Button>
        {isConfigurable && (
          <Button startIcon={<SettingsOutlined />} onClick={() => onChoose('configure')}>
            卡片设置
          </Button>
        )}
      </footer>
    </div>
  );
}
