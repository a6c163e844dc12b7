import { deviceKey } from '../../app_state/device_services.ts';
import type { Services } from '../../app_state/services.ts';
import { usageEventsKey } from '../../app_state/usage_events.ts';
import { withTimeLimit } from '../../base/async/time_limit.ts';
import type { DateTime } from '../../base/time/date_time.ts';
import { dateText, nearDateText } from '../../calendar_core/days/date_texts.ts';
import { toastCenterKey } from '../../ui_common/feedback/toast_center.ts';
import { ViewState } from '../../ui_common/state/view_state.ts';
import type { Note } from '../store/note.ts';
import { blocksFromNoteHtml, type CardBlock, withoutTitle } from './card_blocks.ts';
import { type CardPalette, cardPalettes } from './card_palettes.ts';

interface NoteImageProps {
  readonly services: Services;
  readonly note: Note;
  /** Fetches a picture. The result is an address that holds the picture itself. */
  readonly loadPicture: (address: string) => Promise<string>;
  readonly onSaved: () => void;
}

/** The parts of the card that the user can switch on and off. */
export interface NoteCardOptions {
  readonly isRuled: boolean;
  readonly isFullText: boolean;
  readonly showsTag: boolean;
  readonly showsDate: boolean;
  readonly hasStrip: boolean;
}

/** The address of a picture that can be shown, or why there is none. */
export type CardPicture = { readonly url: string } | 'loading' | 'failed';

/** Content higher than this can be cut. */
const highestShortContent = 480;
const longestLoad = 15_000;

/** The note as a card, and how that becomes a file. */
export class NoteImageState extends ViewState<NoteImageProps> {
  readonly blocks: readonly CardBlock[];
  readonly pictures = new Map<string, CardPicture>();
  palette: CardPalette | undefined = cardPalettes[0];
  options: NoteCardOptions;
  isLong = false;
  isSaving = false;

  private readonly loads = new Map<string, Promise<void>>();

  constructor(props: NoteImageProps) {
    super(props);
    const { title, content } = props.note;
    const blocks = blocksFromNoteHtml(content);
    this.blocks = withoutTitle(blocks, title);
    const isFullText = blocks.some(({ kind }) => kind === 'image');
    this.options = { isRuled: false, isFullText, showsTag: true, showsDate: true, hasStrip: true };
  }

  override start(): void {
    for (const block of this.blocks) {
      if (block.kind === 'image' && !this.loads.has(block.address)) this.load(block.address);
    }
  }

  /** Only phones have an album. */
  get hasAlbum(): boolean {
    return this.props.services.get(deviceKey).userFiles.canTakePhotos;
  }

  get showsAll(): boolean {
    return !this.isLong || this.options.isFullText;
  }

  /** Fetches a picture, be it for another try. */
  load(address: string): void {
    const show = (picture: CardPicture) => this.update(() => this.pictures.set(address, picture));
    show('loading');
    const { services, loadPicture } = this.props;
    const loaded = withTimeLimit(services.get(deviceKey).clock, longestLoad, loadPicture(address));
    this.loads.set(
      address,
      loaded.then(
        url => show({ url }),
        () => show('failed'),
      ),
    );
  }

  /** Called when what came is no picture after all. */
  pictureFailed(address: string): void {
    this.update(() => this.pictures.set(address, 'failed'));
  }

  choosePalette(palette: CardPalette): void {
    this.update(() => {
      this.palette = palette;
    });
  }

  toggle(option: keyof NoteCardOptions): void {
    this.update(() => {
      this.options = { ...this.options, [option]: !this.options[option] };
    });
  }

  contentMeasured(height: number): void {
    // Cut content does not tell how high all of it would be.
    if (!this.showsAll) return;
    const isLong = height > highestShortContent;
    if (isLong === this.isLong) return;
    this.update(() => {
      this.isLong = isLong;
    });
  }

  /** Saves the card once the pictures of the note are there, so that none is missing. */
  async save(takePicture: () => Promise<Uint8Array>): Promise<void> {
    if (this.isSaving) return;
    const { services, note, onSaved } = this.props;
    const toasts = services.get(toastCenterKey);
    services.get(usageEventsKey).record('export_note_image');
    this.setSaving(true);
    try {
      await Promise.all(this.loads.values());
      const picture = await takePicture().catch(error => {
        console.error(`NoteImageExport: capture error: ${error}`);
        toasts.showErrorToast('截图失败，请重试');
      });
      if (!picture) return;
      const { userFiles } = services.get(deviceKey);
      if (!(await userFiles.save(fileNameOf(note), picture, 'image/png'))) return;
      onSaved();
      toasts.showSuccessToast(this.hasAlbum ? '已保存到相册' : '已保存');
    } catch (error) {
      console.error(`NoteImageExport: save error: ${error}`);
      toasts.showErrorToast(`保存失败：${error instanceof Error ? error.message : error}`);
    } finally {
      this.setSaving(false);
    }
  }

  private setSaving(isSaving: boolean): void {
    this.update(() => {
      this.isSaving = isSaving;
    });
  }
}

/** The day of the note, else the one on which it was changed. */
export function noteCardDate({ date, updatedAt }: Pick<Note, 'date' | 'updatedAt'>, today: DateTime): string {
  return date ? dateText(date) : nearDateText(updatedAt.toDeviceTime(), today);
}

/** The title without the characters that not every system takes in the name of a file. */
function fileNameOf({ title }: Note): string {
  const name = title.replace(/[\s\p{Cc}\\/:*?"<>|]+/gu, ' ').trim();
  return `${name || 'cvcal_note'}.png`;
}
