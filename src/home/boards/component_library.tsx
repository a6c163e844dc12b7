import AddRounded from '@mui/icons-material/AddRounded';
import CheckRounded from '@mui/icons-material/CheckRounded';
import CloseRounded from '@mui/icons-material/CloseRounded';
import NearMeOutlined from '@mui/icons-material/NearMeOutlined';
import WidgetsOutlined from '@mui/icons-material/WidgetsOutlined';
import Button from '@mui/material/Button';
import type { ReactNode } from 'react';
import { useCompactScreen } from '../../ui_common/look/use_screen.tsx';
import { SearchField } from '../../ui_common/pickers/search_field.tsx';
import { CvAppBarActionButton } from '../../ui_common/rows/cv_app_bar_action_button.tsx';
import { SegmentedButtonGroup } from '../../ui_common/segments/segmented_button_group.tsx';
import { useViewState } from '../../ui_common/state/use_view_state.tsx';
import { WidgetBoardItem } from './board_item.ts';
import type { CardBoard } from './card_board.ts';
import { cardIcons } from './card_icons.tsx';
import type { CardKindInfo } from './card_kind.ts';
import { type CardSize, cardSpans } from './card_size.ts';
import styles from './component_library.module.css';
import { ComponentLibraryState } from './component_library.ts';
import { ComponentSizePager } from './component_size_pager.tsx';
import { FittedPreview } from './fitted_preview.tsx';

interface ComponentLibraryProps<Kind extends string> {
  readonly title: string;
  readonly board: CardBoard<Kind>;
  readonly preview: (card: WidgetBoardItem<Kind>) => ReactNode;
  readonly isSheetOnPhones: boolean;
  readonly onAdd: (card: WidgetBoardItem<Kind>) => void;
  /** Closes the library. A given card lies on the board and is to be pointed out there. */
  readonly onClose: (card: WidgetBoardItem<Kind> | null) => void;
}

export function ComponentLibrary<Kind extends string>(props: ComponentLibraryProps<Kind>) {
  const { title, board, preview, isSheetOnPhones, onAdd, onClose } = props;
  const isSheet = useCompactScreen() && isSheetOnPhones;
  const library = useViewState(ComponentLibraryState<Kind>, { board, isSheet });
  const { kinds, selected } = library;
  const { kind, size } = selected;
  const info = kinds.length > 0 && board.kinds[kind];
  const isAdded = info && board.contains(selected);
  const sizes: SizesProps = {
    size,
    preview: shown => preview(new WidgetBoardItem(kind, shown)),
    isAdded: shown => board.contains(new WidgetBoardItem(kind, shown)),
    onChange: shown => library.setSize(shown),
  };
  const { label, columns, rows } = cardSpans[size];
  return (
    <div className={styles.library} data-sheet={isSheet || undefined}>
      <header className={styles.header}>
        {!isSheet && <WidgetsOutlined />}
        <h2>{title}</h2>
        <CvAppBarActionButton icon={<CloseRounded />} tooltip="关闭组件库" onClick={() => onClose(null)} />
      </header>
      <div className={styles.room}>
        <div className={styles.body}>
          <div className={styles.choice}>
            <SearchField hint="搜索组件" value={library.query} onChange={query => library.search(query)} />
            {/* It begins anew with each search. */}
            <ul key={library.query} className={styles.kinds}>
              {kinds.map(found => (
                <li key={found}>
                  <KindButton
                    kind={found}
                    title={board.kinds[found].title}
                    isSelected={found === kind}
                    onClick={() => library.select(found)}
                  />
                </li>
              ))}
            </ul>
          </div>
          {info ? (
            <section key={kind} aria-label={info.title} className={styles.shown}>
              {isSheet ? <SizePages {...info} {...sizes} /> : <SizeChoice {...info} {...sizes} />}
            </section>
          ) : (
            <p className={styles.nothing}>未找到匹配的组件</p>
          )}
        </div>
      </div>
      <footer className={styles.footer}>
        {!isSheet && (
          <span className={styles.span}>
            {info && !info.expandsWithContent && `${label} · ${columns} × ${rows}`}
          </span>
        )}
        {isAdded && (
          <Button startIcon={<NearMeOutlined />} onClick={() => onClose(selected)}>
            定位组件
          </Button>
        )}
        <Button
          variant="contained"
          startIcon={isAdded ? <CheckRounded /> : <AddRounded />}
          disabled={!info || isAdded}
          onClick={() => onAdd(selected)}
        >
          {isAdded ? '已添加' : '添加组件'}
        </Button>
      </footer>
    </div>
  );
}

interface KindButtonProps {
  readonly kind: string;
  readonly title: string;
  readonly isSelected: boolean;
  readonly onClick: () => void;
}

function KindButton({ kind, title, isSelected, onClick }: KindButtonProps) {
  const Icon = cardIcons[kind as keyof typeof cardIcons];
  return (
    <button type="button" aria-pressed={isSelected} className={styles.kind} onClick={onClick}>
      <Icon />
      <span>{title}</span>
      {isSelected && <CheckRounded className={styles.mark} />}
    </button>
  );
}

interface SizesProps {
  readonly size: CardSize;
  readonly preview: (size: CardSize) => ReactNode;
  readonly isAdded: (size: CardSize) => boolean;
  readonly onChange: (size: CardSize) => void;
}

function SizePages({ title, description, ...sizes }: CardKindInfo & SizesProps) {
  return (
    <>
      <header className={styles.about}>
        <h3>{title}</h3>
        <p>{description}</p>
      </header>
      <ComponentSizePager className={styles.preview} {...sizes} />
    </>
  );
}

function SizeChoice(props: CardKindInfo & SizesProps) {
  const { title, description, sizes, expandsWithContent, size, preview, isAdded, onChange } = props;
  return (
    <>
      <header className={styles.about}>
        <div>
          <h3>{title}</h3>
          <p>{description}</p>
        </div>
        {expandsWithContent ? (
          <span>随内容展开</span>
        ) : (
          <SegmentedButtonGroup
            label="尺寸"
            value={size}
            options={sizes.map(value => ({
              value,
              label: cardSpans[value].label,
              ...(isAdded(value) && { trailingIcon: CheckRounded }),
            }))}
            onChange={onChange}
          />
        )}
      </header>
      <div className={styles.preview}>
        <FittedPreview key={size} scrolls={size === 'extraLarge'}>
          {preview(size)}
        </FittedPreview>
      </div>
    </>
  );
}
