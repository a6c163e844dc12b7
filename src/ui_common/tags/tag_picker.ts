import { KeywordMatcher } from '../../base/text/keyword_matcher.ts';
import type { Close, Presenter } from '../dialogs/presenter.ts';
import type { ToastCenter } from '../feedback/toast_center.ts';
import { ViewState } from '../state/view_state.ts';
import { keysOf, type TagPickerItem } from './tag_picker_item.ts';

export interface TagPickerOptions {
  /** Gives all tags as they are now. Asked again after each change. */
  readonly tags: () => readonly TagPickerItem[];
  /** The keys of the chosen tags. */
  readonly value?: readonly string[] | undefined;
  /** Whether several tags can be chosen. Otherwise a press on a tag is the answer. */
  readonly multiple?: boolean | undefined;
  /** Whether nothing is chosen, and a press on a tag offers what can be done with it. */
  readonly manages?: boolean | undefined;
  /** Creates a tag. Gives its key, null when there is none. */
  readonly onCreate?: ((name: string) => Promise<string | null>) | undefined;
  /** Renames a tag. False when it was refused. So it is with `onDelete`, which also asks whether the user is sure. */
  readonly onRename?: ((tag: TagPickerItem, name: string) => Promise<boolean>) | undefined;
  readonly onDelete?: ((tag: TagPickerItem) => Promise<boolean>) | undefined;
  /** Opens an editor of the caller's own, in place of the two above. */
  readonly onEdit?: ((tag: TagPickerItem) => Promise<unknown>) | undefined;
}

/** The answer of 清空. Of several items together, also those tags go that not all of them have. */
export const noTags: readonly string[] = [];

interface TagPickerInput extends TagPickerOptions {
  readonly presenter: Presenter;
  readonly toasts: ToastCenter;
  readonly onChoose: Close<readonly string[]>;
}

export class TagPickerState extends ViewState<TagPickerInput> {
  query = '';
  /** Whether a tag is being created. Until that is done, no press is answered. */
  isBusy = false;
  private tags = this.props.tags();
  private selection: readonly string[] = this.props.value ?? [];

  get count(): number {
    return this.tags.length;
  }

  /** The tags that match the search. */
  get shownTags(): readonly TagPickerItem[] {
    const matcher = new KeywordMatcher(this.query);
    const shown = this.tags.filter(({ label }) => matcher.matches(label));
    return this.props.manages ? shown : shown.map(tag => ({ ...tag, selected: this.isSelected(tag) }));
  }

  /** How many tags are chosen, with those that are not in the list. */
  get selectedCount(): number {
    const listed = new Set(this.tags.flatMap(keysOf));
    const unlisted = this.selection.filter(key => !listed.has(key));
    return this.tags.filter(tag => this.isSelected(tag)).length + unlisted.length;
  }

  /** The name of the tag that the search would create; empty when there is nothing to create. */
  get newName(): string {
    const name = this.query.trim();
    return this.props.onCreate && !this.hasTag(name) ? name : '';
  }

  search(query: string): void {
    this.update(() => {
      this.query = query;
    });
  }

  press(tag: TagPickerItem): void {
    const { multiple } = this.props;
    const others = multiple ? this.selection.filter(key => !keysOf(tag).includes(key)) : [];
    const selection = this.isSelected(tag) ? others : [...others, tag.key];
    if (!multiple) {
      this.answer(selection);
      return;
    }
    this.update(() => {
      this.selection = selection;
    });
  }

  confirm(): void {
    this.answer(this.selection);
  }

  clear(): void {
    this.answer(noTags);
  }

  async create(): Promise<void> {
    const { onCreate, manages, multiple, toasts } = this.props;
    const name = this.query.trim();
    if (this.isBusy || !onCreate || name === '') return;
    if (this.hasTag(name)) {
      toasts.showWarningToast('标签已存在');
      return;
    }
    this.setBusy(true);
    try {
      const key = await onCreate(name);
      this.setBusy(false);
      if (key === null) return;
      if (manages) this.reload('');
      else this.answer(multiple ? [...this.selection.filter(other => other !== key), key] : [key]);
    } catch {
      this.setBusy(false);
      toasts.showToast('创建标签失败，请重试', { type: 'error', owner: this });
    }
  }

  /** Opens the editor of whoever the tags belong to. */
  async edit(tag: TagPickerItem): Promise<void> {
    // Of several tags with one name the chosen one is meant.
    const chosen = keysOf(tag).find(key => this.selection.includes(key));
    await this.props.onEdit?.({ ...tag, key: chosen ?? tag.key });
    this.reload();
  }

  async rename(tag: TagPickerItem): Promise<void> {
    const { presenter, onRename } = this.props;
    const name = await presenter.showTextInputDialog('重命名标签', {
      hint: '标签名称',
      initialText: tag.label,
      confirmLabel: '确定',
    });
    if (name === null || name === tag.label || !(await onRename?.(tag, name))) return;
    if (tag.key === tag.label) {
      // A tag without an id has got another key by its new name.
      this.selection = this.selection.map(key => (key === tag.key ? name : key));
      this.tags = this.tags.map(other => (other.key === tag.key ? { ...other, key: name } : other));
    }
    this.reload();
  }

  async delete(tag: TagPickerItem): Promise<void> {
    if (await this.props.onDelete?.(tag)) this.reload();
  }

  private answer(keys: readonly string[]): void {
    if (!this.isBusy && !this.isGone) this.props.onChoose(keys);
  }

  /**
   * Reads the tags again. Those that are gone are not chosen any more. While tags are chosen, each of them stays in its
   * place.
   */
  private reload(query = this.query): void {
    const { tags, manages } = this.props;
    const earlier = new Map(this.tags.flatMap((tag, place) => keysOf(tag).map(key => [key, place])));
    const placeOf = (tag: TagPickerItem) =>
      Math.min(...keysOf(tag).map(key => earlier.get(key) ?? this.tags.length));
    const loaded = tags();
    const keys = new Set(loaded.flatMap(keysOf));
    this.update(() => {
      this.query = query;
      this.tags = manages ? loaded : loaded.toSorted((a, b) => placeOf(a) - placeOf(b));
      this.selection = this.selection.filter(key => keys.has(key));
    });
  }

  private isSelected(tag: TagPickerItem): boolean {
    return keysOf(tag).some(key => this.selection.includes(key));
  }

  private hasTag(name: string): boolean {
    return this.tags.some(({ label }) => label === name);
  }

  private setBusy(isBusy: boolean): void {
    this.update(() => {
      this.isBusy = isBusy;
    });
  }
}
