/*
 * Draws what can be chosen in the right half of the template picker: the categories of one of the
 * user's items, or the built-in templates in two sections. Each press gives a complete choice to
 * `onChoose`, with name, look, type and unit, so the caller need not know which kind it came from.
 * Nothing is kept here; the lists come from the source or from the template tables.
 */
import BarChartRounded from '@mui/icons-material/BarChartRounded';
import CheckCircleOutlineRounded from '@mui/icons-material/CheckCircleOutlineRounded';
import CheckRounded from '@mui/icons-material/CheckRounded';
import ChevronRightRounded from '@mui/icons-material/ChevronRightRounded';
import type { ReactNode } from 'react';
import { PillBadge } from '../../ui_common/cards/pill_badge.tsx';
import { HighlightedText } from '../../ui_common/rows/highlighted_text.tsx';
import { toneStyle } from '../look/tone_style.tsx';
import { TrackerIconTile } from '../look/tracker_item_icon.tsx';
import styles from './template_choices.module.css';
import type { RecordTemplateSource } from './template_picker.ts';
import {
  checkInTrackerTemplates,
  numericTrackerTemplates,
  type RecordTemplateChoice,
  type TrackerTemplate,
} from './tracker_templates.ts';

/**
 * The choice is final for these parts: they report it and do nothing more.
 */
interface ChoicesProps {
  readonly onChoose: (choice: RecordTemplateChoice) => void;
}

interface SourceCategoriesProps extends ChoicesProps {
  readonly source: RecordTemplateSource;
  /**
   * Marks the matching text. The list itself is not filtered by it, so an item found by one
   * category still shows its others.
   */
  readonly query: string;
}

/** The categories of an item, to be chosen. */
export function SourceCategories({ source, query, onChoose }: SourceCategoriesProps) {
  // A locked item gets its head but no category buttons. Its source holds a single choice with
  // neither type nor unit, and a count or a button would say something about records that may not
  // be seen.
  const { name, isLocked, categories } = source;
  // Any category would do for the icon in the head, since the picker gives them all the look of
  // their item.
  const [first] = categories;
  return (
    <>
      <div className={styles.head} style={toneStyle(source.colorValue)}>
        {first && <TrackerIconTile iconCodePoint={first.iconCodePoint} color={first.colorValue} size={30} />}
        <div>
          <h3>
            <HighlightedText text={name} query={query} />
          </h3>
          <p>{isLocked ? '已锁定，只填入名称' : `${categories.length} 个类别 · 点击即回填`}</p>
        </div>
      </div>
      {!isLocked &&
        categories.map(choice => (
          <button
            key={choice.type}
            type="button"
            className={styles.category}
            style={toneStyle(choice.colorValue)}
            onClick={() => onChoose(choice)}
          >
            <TrackerIconTile iconCodePoint={choice.iconCodePoint} color={choice.colorValue} size={36} />
            <span className={styles.texts}>
              <span className={choice.type === '' ? styles.untyped : styles.type}>
                <HighlightedText text={choice.type || '无类别'} query={query} />
              </span>
              {choice.unit !== '' && <PillBadge text={choice.unit} />}
            </span>
            <ChevronRightRounded className={styles.chevron} />
          </button>
        ))}
    </>
  );
}

/**
 * Check-ins come first, then templates with a number. Both report to the same handler.
 */
export function TemplateSections({ onChoose }: ChoicesProps) {
  return (
    <div className={styles.sections}>
      <Section
        title="习惯打卡"
        icon={<CheckCircleOutlineRounded />}
        templates={checkInTrackerTemplates}
        onChoose={onChoose}
      />
      <Section
        title="数值记录"
        icon={<BarChartRounded />}
        templates={numericTrackerTemplates}
        onChoose={onChoose}
      />
    </div>
  );
}

interface SectionProps extends ChoicesProps {
  readonly title: string;
  readonly icon: ReactNode;
  /**
   * Names have to differ within a section, as they serve as keys.
   */
  readonly templates: readonly TrackerTemplate[];
}

/**
 * One titled grid of templates.
 */
function Section({ title, icon, templates, onChoose }: SectionProps) {
  // The description is split off because it is there to be read and is no part of the choice. The
  // type is set to an empty string, as a template files its record under no category. A template
  // without a unit is a check-in and gets a tick; one with a unit shows it as a badge.
  return (
    <section>
      <h3 className={styles.sectionTitle}>
        {icon}
        {title}
      </h3>
      <div className={styles.grid}>
        {templates.map(({ description, ...template }) => (
          <button
            key={template.name}
            type="button"
            className={styles.template}
            style={toneStyle(template.colorValue)}
            onClick={() => onChoose({ ...template, type: '' })}
          >
            <TrackerIconTile iconCodePoint={template.iconCodePoint} color={template.colorValue} size={28} />
            {template.unit === '' ? (
              <CheckRounded className={styles.tick} />
            ) : (
              <PillBadge text={template.unit} />
            )}
            <span className={styles.name}>{template.name}</span>
            <span className={styles.description}>{description}</span>
          </button>
        ))}
      </div>
    </section>
  );
}
