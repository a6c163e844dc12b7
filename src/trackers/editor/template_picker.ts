/*
 * Holds what the template picker shows: the user's items with the categories of their records, the
 * search, and what is chosen. The items are rebuilt from the record manager after the first load
 * and at each of its revisions, while search and choice are applied when the getters are read. A
 * choice is thus kept by name and survives both a reload and a search that hides it for a while.
 */
import { KeywordMatcher } from '../../base/text/keyword_matcher.ts';
import { ViewState } from '../../ui_common/state/view_state.ts';
import type { RecordManager } from '../data/record_manager.ts';
import { compareRecords, type TrackerRecord } from '../data/tracker_record.ts';
import type { RecordTemplateChoice } from './tracker_templates.ts';

/** One of the user's items, and what its records are filed under. */
export interface RecordTemplateSource {
  readonly name: string;
  readonly colorValue: number;
  /** Only its name and look may be seen. */
  readonly isLocked: boolean;
  /** The categories of its records, in order; never empty. */
  readonly categories: readonly RecordTemplateChoice[];
}

export interface RecordTemplatePickerProps {
  readonly trackers: RecordManager;
}

export class RecordTemplatePickerState extends ViewState<RecordTemplatePickerProps> {
  isLoading = true;
  query = '';
  /** 推荐模板 is chosen in place of an item. */
  areTemplatesShown = false;
  private sources: readonly RecordTemplateSource[] = [];
  /**
   * A name instead of the source itself, as each load makes new source objects.
   */
  private chosenName: string | null = null;

  override start(): void {
    const { trackers } = this.props;
    this.listen(trackers.revision, () => this.load());
    // A later start finds the data loaded and builds the list at once, without going back to the
    // loading state.
    if (this.isLoading) void this.firstLoad();
    else this.load();
  }

  get hasSources(): boolean {
    return this.sources.length > 0;
  }

  /** Those that match the search. */
  get shownSources(): readonly RecordTemplateSource[] {
    // Name, types and units are searched. A locked item can be found by its name alone, since its
    // one category is blank.
    const matcher = new KeywordMatcher(this.query.trim());
    return this.sources.filter(({ name, categories }) =>
      matcher.matchesAny([name, ...categories.flatMap(({ type, unit }) => [type, unit])]),
    );
  }

  /** The chosen item. Null while there is none, or the search hides it. */
  get chosen(): RecordTemplateSource | null {
    if (this.areTemplatesShown) return null;
    return this.shownSources.find(({ name }) => name === this.chosenName) ?? null;
  }

  search(query: string): void {
    this.update(() => {
      this.query = query;
      // The templates are not searched, so typing leads back to the items. Clearing the search
      // does not bring them up again.
      if (query !== '') this.areTemplatesShown = false;
    });
  }

  choose(name: string): void {
    this.update(() => {
      this.chosenName = name;
      this.areTemplatesShown = false;
    });
  }

  showTemplates(): void {
    this.update(() => {
      this.chosenName = null;
      this.areTemplatesShown = true;
    });
  }

  private async firstLoad(): Promise<void> {
    // A failed load is logged and then treated as finished; otherwise the picker would show its
    // spinner for good.
    await this.props.trackers.whenLoaded().catch(error => console.error('[RecordTemplatePicker]', error));
    this.isLoading = false;
    this.load();
  }

  private load(): void {
    const { trackers } = this.props;
    // Items without records are dropped here, which is why an unlocked source has at least one
    // category.
    const used = trackers.categories.flatMap(({ name }) => {
      const [newest] = trackers.recordsOfName(name);
      return newest ? [newest] : [];
    });
    this.update(() => {
      // Sorts the newest records in place of the items, so the item used last comes first. The
      // array was made just above, so sorting it in place touches nothing of the manager's.
      this.sources = used.sort(compareRecords).map(({ name }) => this.sourceOf(name));
    });
  }

  private sourceOf(itemName: string): RecordTemplateSource {
    const { trackers } = this.props;
    const { name, isLock, iconCodePoint, colorValue } = trackers.categoryByName(itemName);
    const look = { name, iconCodePoint, colorValue };
    const newest = new Map<string, TrackerRecord>();
    if (!isLock) {
      for (const record of trackers.recordsOfName(name)) {
        // Records come newest first, so the first of each type decides its unit: km from day 3
        // stays, 公里 from day 1 is passed over.
        if (!newest.has(record.type)) newest.set(record.type, record);
      }
    }
    // Types are the keys of the map and so differ from each other; the comparison needs no case
    // for equal ones. The empty type comes first.
    const categories = [...newest.values()]
      .map(({ type, unit }) => ({ ...look, type, unit }))
      .sort((a, b) => (a.type < b.type ? -1 : 1));
    return {
      name,
      colorValue,
      isLocked: isLock,
      categories: isLock ? [{ ...look, type: '', unit: '' }] : categories,
    };
  }
}
