/*
 * Draws the picker that fills a record form from the user's own items or from a template. One
 * picker state is shared by header, search field and body: the left list changes it, and the right
 * pane and the subtitle follow. The picker ends through `close`, which gets a choice from a
 * category, a template or the confirm button, and null from the close button. While items load
 * there is a spinner, and a user without items sees the templates alone.
 */
import AutoAwesomeRounded from '@mui/icons-material/AutoAwesomeRounded';
import CloseRounded from '@mui/icons-material/CloseRounded';
import HistoryEduRounded from '@mui/icons-material/HistoryEduRounded';
import WbSunnyOutlined from '@mui/icons-material/WbSunnyOutlined';
import Button from '@mui/material/Button';
import CircularProgress from '@mui/material/CircularProgress';
import type { Close } from '../../ui_common/dialogs/presenter.ts';
import { SearchField } from '../../ui_common/pickers/search_field.tsx';
import { CvAppBarActionButton } from '../../ui_common/rows/cv_app_bar_action_button.tsx';
import { HighlightedText } from '../../ui_common/rows/highlighted_text.tsx';
import { useService } from '../../ui_common/state/services_context.tsx';
import { useViewState } from '../../ui_common/state/use_view_state.tsx';
import { recordManagerKey } from '../data/record_manager.ts';
import { toneStyle } from '../look/tone_style.tsx';
import { SourceCategories, TemplateSections } from './template_choices.tsx';
import styles from './template_picker.module.css';
import { RecordTemplatePickerState } from './template_picker.ts';
import type { RecordTemplateChoice } from './tracker_templates.ts';

interface RecordTemplatePickerProps {
  /**
   * Takes the choice, or null when the user leaves without one.
   */
  readonly close: Close<RecordTemplateChoice>;
}

interface PartProps extends RecordTemplatePickerProps {
  /**
   * Made once in the picker and handed down, so that its parts see the same search and choice.
   */
  readonly picker: RecordTemplatePickerState;
}

/** Fills the form of a record from an item of the user's or from a template. */
export function RecordTemplatePicker({ close }: RecordTemplatePickerProps) {
  const picker = useViewState(RecordTemplatePickerState, { trackers: useService(recordManagerKey) });
  return (
    <div className={styles.picker}>
      <Header picker={picker} close={close} />
      <SearchField
        hint="搜索记录名、类别、单位"
        value={picker.query}
        onChange={query => picker.search(query)}
      />
      <Body picker={picker} close={close} />
    </div>
  );
}

function Header({ picker, close }: PartProps) {
  // Empty while no item is chosen, and then the confirm button is missing. Confirming takes the
  // item without a category: the first one gives name, look and unit, and its type is blanked. For
  // an item whose first category is 游泳 with 米, the choice has the unit 米 and no type.
  const [first] = picker.chosen?.categories ?? [];
  return (
    <header className={styles.header}>
      <span className={styles.mark}>
        <HistoryEduRounded />
      </span>
      <div className={styles.title}>
        <h2>选择追踪项目</h2>
        <p>{subtitleOf(picker)}</p>
      </div>
      {first && (
        <Button variant="contained" size="small" onClick={() => close({ ...first, type: '' })}>
          确认
        </Button>
      )}
      <CvAppBarActionButton icon={<CloseRounded />} tooltip="关闭" onClick={() => close(null)} />
    </header>
  );
}

/**
 * Says what to do next, from the most definite state to the least.
 */
function subtitleOf(picker: RecordTemplatePickerState): string {
  const { areTemplatesShown, chosen, hasSources, isLoading } = picker;
  if (areTemplatesShown) return '选择一个内置模板快速开始';
  if (chosen) return `已选「${chosen.name}」，再选类别或直接确认`;
  // Loading counts as having items, so the text does not speak of a first record before it is
  // known whether there are any.
  return hasSources || isLoading ? '左侧选择你的记录，或用推荐模板' : '选择推荐模板快速创建第一条追踪';
}

function Body({ picker, close }: PartProps) {
  if (picker.isLoading) {
    return (
      <div className={styles.loading}>
        <CircularProgress size={28} aria-hidden="true" />
        加载中…
      </div>
    );
  }
  // Asks for the items before the search, so a search without a match keeps the two panes and
  // shows 无匹配 on the left.
  if (!picker.hasSources) {
    return (
      <div className={styles.alone}>
        <TemplateSections onChoose={close} />
      </div>
    );
  }
  // The key changes with the chosen item, so React builds the right pane anew instead of reusing
  // it, and one item's scroll position is not carried over to the next. The templates have the
  // empty key.
  return (
    <div className={styles.panes}>
      <Sources picker={picker} />
      <div className={styles.choices} key={picker.areTemplatesShown ? '' : picker.chosen?.name}>
        <Choices picker={picker} close={close} />
      </div>
    </div>
  );
}

/**
 * The right pane: templates, the categories of the chosen item, or a hint on what to do. A search
 * that hides the chosen item also leads to the hint.
 */
function Choices({ picker, close }: PartProps) {
  if (picker.areTemplatesShown) return <TemplateSections onChoose={close} />;
  // A press on a category closes the picker with it at once; the confirm button is not needed
  // then.
  if (picker.chosen) return <SourceCategories source={picker.chosen} query={picker.query} onChoose={close} />;
  return (
    <div className={styles.hint}>
      <WbSunnyOutlined />
      <p>选择左侧记录名</p>
      <p>右侧将展示该记录的所有类别</p>
    </div>
  );
}

/**
 * The left pane, with one button for each item that matches.
 */
function Sources({ picker }: Pick<PartProps, 'picker'>) {
  // The chosen source is one of the objects in the list, as filtering keeps them, so comparing by
  // identity is enough to mark its button.
  const { query, shownSources, areTemplatesShown, chosen } = picker;
  // The templates button and the heading with the count go away during a search, which covers the
  // items alone. The number beside an item appears from two categories on; a locked item has one
  // and so shows none.
  return (
    <div className={styles.sources}>
      {query === '' && (
        <>
          <button
            type="button"
            aria-pressed={areTemplatesShown}
            className={styles.templates}
            onClick={() => picker.showTemplates()}
          >
            <AutoAwesomeRounded />
            推荐模板
          </button>
          <h3 className={styles.heading}>我的记录 {shownSources.length}</h3>
        </>
      )}
      {shownSources.map(source => (
        <button
          key={source.name}
          type="button"
          aria-pressed={source === chosen}
          className={styles.source}
          style={toneStyle(source.colorValue)}
          onClick={() => picker.choose(source.name)}
        >
          <span className={styles.dot} />
          <span className={styles.name}>
            <HighlightedText text={source.name} query={query} />
          </span>
          {source.categories.length > 1 && <span className={styles.count}>{source.categories.length}</span>}
        </button>
      ))}
      {shownSources.length === 0 && <p className={styles.none}>{query === '' ? '暂无追踪' : '无匹配'}</p>}
    </div>
  );
}
