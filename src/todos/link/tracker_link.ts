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
  /** For a new tracker item. */
  readonly defaultName: string;
  readonly link: TrackingLink | null;
}

/** What records of an item are filed under, and what they are measured in. */
interface RecordKinds {
  readonly types: readonly string[];
  /** For records of any type. Null where the item counts in several ones. */
  readonly unit: string | null;
}

const noKinds: RecordKinds = { types: [], unit: null };

/** Where the ticks of a todo are recorded: in an item that is there, or in a new one. Changes nothing itself. */
export class TrackerLinkState extends ViewState<TrackerLinkProps> {
  mode: 'select' | 'create';
  selectedName: string | null = null;
  selectedType = this.props.link?.recordType ?? '';
  searchText = '';
  /** The user is being asked whose the item is. */
  isBusy = false;

  newName: string;
  newIsCheckIn = true;
  newUnit = '';
  nameError = '';

  /** Of locked items only the one that is chosen shows what it holds. */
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
    // It rises with each change of the trackers, too.
    this.listen(this.filter.revision, () => {
      this.kinds.clear();
      this.update();
    });
    this.kinds.clear();
  }

  /** What the item of the link is called by now. */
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

  /** As the page of trackers has them. */
  get names(): readonly string[] {
    return this.filter.visibleItemNames;
  }

  get shownNames(): readonly string[] {
    const matcher = new KeywordMatcher(this.searchText.trim());
    return this.names.filter(name => matcher.matches(name));
  }

  /** What the list leaves out, as the page of trackers does. */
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

  /** Null while nothing is selected that is listed, too. */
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

  /** 记录数值（公里） · 3 个类别 · 当前关联 · 已加锁 */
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

  /** Of a locked item nobody but its owner may know more than the name. */
  async selectTrackerProject(name: string): Promise<void> {
    if (this.isBusy) return;
    const { isLock } = this.itemOf(name);
    if (isLock && !(await this.prove(name))) return;
    // Also one that is gone can be chosen, to end the link.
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

  /** The item of the link is not among those that the list may show. */
  get isLinkedItemHidden(): boolean {
    const { linkedName } = this;
    return linkedName !== null && !this.isLinkedItemGone && !this.names.includes(linkedName);
  }

  /** The chosen item is the one that the todo is linked to. */
  get canUnlink(): boolean {
    const { link } = this.props;
    const isChosen = this.selectedName === this.linkedName && this.selectedType === link?.recordType;
    if (this.mode === 'create' || !link || !isChosen) return false;
    return this.isLinkedItemGone || this.isLinkedItemHidden || this.usableSelection !== null;
  }

  get canConfirm(): boolean {
    return !this.isBusy && (this.mode === 'create' || this.selectedLink !== null);
  }

  /** Null when the name of a new item cannot be used, or what was chosen is gone. */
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

  /** The ticks that were recorded before stay those of this todo. */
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
