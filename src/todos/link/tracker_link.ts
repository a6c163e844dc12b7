import type { Services } from '../../app_state/services.ts';
import { compareTexts } from '../../base/text/compare_texts.ts';
import { KeywordMatcher } from '../../base/text/keyword_matcher.ts';
import { collapseLineBreaks } from '../../base/text/line_breaks.ts';
import type { TrackingLink } from '../../events/model/tracking_link.ts';
import { normalizeItemText } from '../../trackers/data/normalize_item_text.ts';
import type { RecordCategory } from '../../trackers/data/record_category.ts';
import { recordManagerKey } from '../../trackers/data/record_manager.ts';
import { numericUnitsOf } from '../../trackers/figures/record_number.ts';
import { trackerFilterOf } from '../../trackers/list/tracker_filter.ts';
import { identityProofKey } from '../../ui_common/identity/identity_proof.ts';
import { ViewState } from '../../ui_common/state/view_state.ts';
import { linkDisplayText } from './link_display_text.ts';

interface TrackerLinkProps {
  readonly services: Services;
  /** The first suggestion for the name of a new tracker item. */
  readonly defaultName: string;
  readonly link: TrackingLink | null;
}

/** The types under which the records of an item are filed, and their unit. */
interface RecordKinds {
  readonly types: readonly string[];
  /** Unit of records of any type. Null where the item counts in several ones. */
  readonly unit: string | null;
}

const noKinds: RecordKinds = { types: [], unit: null };

/**
 * Lets the user choose where the ticks of a todo are recorded: in an item that is there, or in a new one. Changes
 * nothing itself.
 */
export class TrackerLinkState extends ViewState<TrackerLinkProps> {
  mode: 'select' | 'create';
  selectedName: string | null = null;
  selectedType = this.props.link?.recordType ?? '';
  searchText = '';
  /** Whether the user is being asked to prove that the item is theirs. */
  isBusy = false;

  newName: string;
  newIsCheckIn = true;
  newUnit = '';
  nameError = '';

  /** The locked item that its owner has opened. Only this one shows what it holds, as long as it is chosen. */
  private unlockedName: string | null = null;
  private readonly kinds = new Map<string, RecordKinds>();

  constructor(props: TrackerLinkProps) {
    super(props);
    const { link, defaultName } = props;
    const { linkedName, trackers } = this;
    const isLinkBroken = this.isLinkedItemGone;
    this.mode = isLinkBroken || !trackers.hasAnyTracker ? 'create' : 'select';
    if (linkedName !== null && !isLinkBroken && this.isUsable(linkedName)) this.selectedName = linkedName;
    this.newName = collapseLineBreaks(isLinkBroken ? (linkedName ?? '') : defaultName).trim();
    if (!link || !isLinkBroken) return;
    this.newIsCheckIn = link.isCheckIn;
    this.newUnit = link.unit;
  }

  override start(): void {
    // This revision rises with each change of the trackers, too.
    this.listen(this.filter.revision, () => {
      this.kinds.clear();
      this.update();
    });
    this.kinds.clear();
  }

  /** The name that the linked item has by now, or null. */
  get linkedName(): string | null {
    const { link } = this.props;
    return link && this.trackers.categoryOfRecord(link);
  }

  get linkedText(): string {
    const { link } = this.props;
    return link ? linkDisplayText(this.trackers, link) : '';
  }

  get isLinkedItemGone(): boolean {
    const { linkedName } = this;
    return linkedName !== null && !this.trackers.hasRecordsOrCategory(linkedName);
  }

  /** The names of all items that the page of trackers shows, in its order. */
  get names(): readonly string[] {
    return this.filter.visibleItemNames;
  }

  get shownNames(): readonly string[] {
    const matcher = new KeywordMatcher(this.searchText.trim());
    return this.names.filter(name => matcher.matches(name));
  }

  /** Says what the list leaves out because the page of trackers does; null: nothing. */
  get filterText(): string | null {
    return this.filter.isNarrowing ? this.filter.describe() : null;
  }

  itemOf(name: string): RecordCategory {
    return this.trackers.categoryByName(name);
  }

  isUsable(name: string): boolean {
    return !this.itemOf(name).isLock || name === this.unlockedName;
  }

  isSelected(name: string): boolean {
    return name === this.selectedName && this.isUsable(name);
  }

  /** The selected item. Null while there is none, or it is not listed. */
  get usableSelection(): string | null {
    const { selectedName } = this;
    return selectedName !== null && this.isUsable(selectedName) && this.shownNames.includes(selectedName)
      ? selectedName
      : null;
  }

  kindsOf(name: string): RecordKinds {
    const known = this.kinds.get(name) ?? this.readKinds(name);
    this.kinds.set(name, known);
    return known;
  }

  /** Describes an item, such as 记录数值（公里） · 3 个类别 · 当前关联 · 已加锁. */
  describe(name: string): string {
    const { isLock, isCheckIn } = this.itemOf(name);
    const isUsable = this.isUsable(name);
    const { types } = isUsable ? this.kindsOf(name) : noKinds;
    const unit = isUsable ? this.shownUnit(name) : '';
    return [
      isCheckIn ? '自动打卡' : `记录数值${unit && `（${unit}）`}`,
      types.length > 0 && name !== this.selectedName && `${types.length} 个类别`,
      name === this.linkedName && '当前关联',
      isLock && '已加锁',
    ]
      .filter(Boolean)
      .join(' · ');
  }

  setMode(mode: 'select' | 'create'): void {
    this.update(() => {
      this.mode = mode;
    });
  }

  search(text: string): void {
    this.update(() => {
      this.searchText = text;
    });
  }

  /** Selects an item. For a locked one it asks for a proof: nobody but its owner may know more than the name. */
  async selectTrackerProject(name: string): Promise<void> {
    if (this.isBusy) return;
    const { isLock } = this.itemOf(name);
    if (isLock && !(await this.prove(name))) return;
    // An item that is gone can be chosen, too, to end the link.
    this.update(() => {
      this.selectedName = name;
      this.selectedType = name === this.linkedName ? (this.props.link?.recordType ?? '') : '';
      this.unlockedName = isLock ? name : null;
    });
  }

  selectType(type: string): void {
    this.update(() => {
      this.selectedType = type;
    });
  }

  setNew(fields: {
    readonly newName?: string;
    readonly newIsCheckIn?: boolean;
    readonly newUnit?: string;
  }): void {
    this.update(() => {
      Object.assign(this, fields);
      this.nameError = '';
    });
  }

  /** Whether the linked item is not among those that the list may show. */
  get isLinkedItemHidden(): boolean {
    const { linkedName } = this;
    return linkedName !== null && !this.isLinkedItemGone && !this.names.includes(linkedName);
  }

  /** Whether the link can be ended: the chosen item is the linked one. */
  get canUnlink(): boolean {
    const { link } = this.props;
    const isChosen = this.selectedName === this.linkedName && this.selectedType === link?.recordType;
    if (this.mode === 'create' || !link || !isChosen) return false;
    return this.isLinkedItemGone || this.isLinkedItemHidden || this.usableSelection !== null;
  }

  get canConfirm(): boolean {
    return !this.isBusy && (this.mode === 'create' || this.selectedLink !== null);
  }

  /** The new link. Null when the name of a new item cannot be used, or the chosen one is gone. */
  confirm(): TrackingLink | null {
    if (this.mode === 'select') return this.selectedLink;
    const projectName = normalizeItemText(collapseLineBreaks(this.newName));
    const isKnown = this.trackers.hasRecordsOrCategory(projectName);
    if (projectName === '' || isKnown) {
      this.update(() => {
        this.nameError = isKnown ? '已有同名项目，请换个名称' : '请输入追踪项目名称';
      });
      return null;
    }
    const unit = this.newIsCheckIn ? '' : this.newUnit.trim();
    return this.linkTo({ projectName, recordType: '', isCheckIn: this.newIsCheckIn, unit });
  }

  private get selectedLink(): TrackingLink | null {
    const projectName = this.usableSelection;
    if (projectName === null) return null;
    const { types, unit: sharedUnit } = this.kindsOf(projectName);
    const recordType = types.length > 0 ? this.selectedType : '';
    if (recordType !== '' && !types.includes(recordType)) return null;
    const unit = recordType === '' ? sharedUnit : this.unitOf(projectName, recordType);
    const { isCheckIn } = this.itemOf(projectName);
    return unit === null
      ? null
      : this.linkTo({ projectName, recordType, isCheckIn, unit: isCheckIn ? '' : unit });
  }

  /**
   * A link to this item. It keeps the id of the former link: the ticks that were recorded before stay those of this
   * todo.
   */
  private linkTo(target: Omit<TrackingLink, 'seriesId' | 'projectRemoteId'>): TrackingLink {
    const { projectName, ...rest } = target;
    const seriesId = this.props.link?.seriesId ?? crypto.randomUUID();
    const { remoteId: projectRemoteId } = this.itemOf(projectName);
    return { seriesId, projectName, projectRemoteId, ...rest };
  }

  private async prove(name: string): Promise<boolean> {
    const setBusy = (isBusy: boolean) =>
      this.update(() => {
        this.isBusy = isBusy;
      });
    setBusy(true);
    try {
      const identity = this.props.services.get(identityProofKey);
      const isOwner = await identity.authenticateToOpenNote(`关联「${name}」追踪`, '关联加锁追踪');
      return isOwner && !this.isGone;
    } finally {
      setBusy(false);
    }
  }

  private shownUnit(name: string): string {
    const { types, unit } = this.kindsOf(name);
    if (name !== this.selectedName) return types.length === 0 ? this.unitOf(name) : '';
    return types.includes(this.selectedType) ? this.unitOf(name, this.selectedType) : (unit ?? '');
  }

  private readKinds(name: string): RecordKinds {
    const records = this.trackers.recordsOfName(name);
    const types = [...new Set(records.map(({ type }) => type))].filter(Boolean).sort(compareTexts);
    if (this.itemOf(name).isCheckIn) return { types, unit: '' };
    const [unit, ...others] = numericUnitsOf(records);
    if (others.length > 0 && types.length > 0) return { types, unit: null };
    return { types, unit: unit !== undefined && others.length === 0 ? unit : this.unitOf(name) };
  }

  private unitOf(name: string, type?: string): string {
    return this.trackers.latestRecordSummary(name, type)?.unit.trim() ?? '';
  }

  private get trackers() {
    return this.props.services.get(recordManagerKey);
  }

  private get filter() {
    return trackerFilterOf(this.props.services);
  }
}
