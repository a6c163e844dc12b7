import { ServiceKey } from '../../app_state/services.ts';
import { ChangeNotifier } from '../../base/change/change_notifier.ts';
import type { AnchoredMenuOptions, MenuSize } from '../menus/anchored_menu_layout.ts';
import type { Anchor, Point } from '../menus/menu_place.ts';
import type { MenuSection } from '../menus/menu_section.ts';
import type {
  ChoiceQuestion,
  ConfirmQuestion,
  Draw,
  FormSheetOptions,
  Layer,
  LayerContent,
  SharedDialogOptions,
  TextInputOptions,
} from './layer.ts';
import type { OpenLayers } from './open_layers.ts';

/**
 * Closes the dialog for which it was made, with what the user chose; null says that they turned away. The result must
 * be given, so that nobody makes this the handler of a button, whose event would be taken for a result.
 */
export type Close<T> = (result: T | null) => void;

interface SharedDialogParts<T> extends SharedDialogOptions {
  /** What stands in place of the title, which then is only read out. */
  readonly header?: Draw;
  readonly actions?: (close: Close<T>) => unknown;
}

interface FormSheetParts<T> extends FormSheetOptions {
  /** A button at the end of the title. */
  readonly titleButton?: (close: Close<T>) => unknown;
}

/**
 * Opens all sheets, dialogs, popovers and menus. Each call gives a promise of what the user chose there, null when
 * they turned away.
 */
export class Presenter extends ChangeNotifier {
  layers: readonly Layer[] = [];
  private lastId = 0;
  /**
   * When the user pressed something last, and when each open layer was first seen, both by the clock of the page's
   * events.
   */
  private pressedAt = 0;
  private readonly seenAt = new Map<number, number>();

  constructor(private readonly openLayers: OpenLayers) {
    super();
  }

  /** Whether a window that closes now loses text of which there is no draft. */
  get holdsUnsavedText(): boolean {
    return this.layers.some(({ open, content, hasUnsavedText }) => {
      const { hasUnsavedText: own, mayClose } = content.kind === 'formSheet' ? content.options : {};
      // A form that knows what is unsaved, and closes without a question, keeps a draft of it.
      const hasDraft = own !== undefined && mayClose === undefined;
      return open && !hasDraft && hasUnsavedText();
    });
  }

  /** Whether anything was typed that would be lost when its dialog closes. */
  get holdsTypedText(): boolean {
    return this.layers.some(({ open, hasUnsavedText }) => open && hasUnsavedText());
  }

  async showConfirmDialog(question: ConfirmQuestion): Promise<boolean> {
    const confirmed = await this.present<boolean>(answer => ({ kind: 'confirm', question, answer }));
    return confirmed === true;
  }

  /** Shows something that must be read, and resolves when the user has done so. */
  async showNoticeDialog(title: string, message: string): Promise<void> {
    await this.showConfirmDialog({ title, message, confirmLabel: '确定', isNotice: true });
  }

  showDeleteConfirmDialog(message: string, title = '确认删除'): Promise<boolean> {
    return this.showConfirmDialog({ title, message, confirmLabel: '删除', destructive: true });
  }

  /** Asks a question with a row for each answer. The last row turns away. */
  showChoiceDialog<T>({ choices, ...question }: ChoiceQuestion<T>): Promise<T | null> {
    return this.present<T>(choose => ({
      kind: 'choice',
      question: {
        ...question,
        choices: choices.map(({ value, label }) => ({ label, value: () => choose(value) })),
      },
    }));
  }

  /** Asks for a text. Gives it without the blanks around it, and an empty one when the user deletes what it names. */
  showTextInputDialog(title: string, options: TextInputOptions = {}): Promise<string | null> {
    return this.present(answer => ({ kind: 'textInput', title, options, answer }));
  }

  /** Opens a form: a sheet on phones, else a dialog, or a popover at `anchor`. */
  showAdaptiveFormSheet<T>(
    title: string,
    content: (close: Close<T>) => unknown,
    { titleButton, ...options }: FormSheetParts<T> = {},
  ): Promise<T | null> {
    return this.present(close => ({
      kind: 'formSheet',
      title,
      titleButton: titleButton && (() => titleButton(close)),
      body: () => content(close),
      options,
    }));
  }

  /** Opens a dialog in the middle of the window, on phones too. */
  showSharedDialog<T>(
    title: string,
    content: (close: Close<T>) => unknown,
    { header, actions, ...options }: SharedDialogParts<T> = {},
  ): Promise<T | null> {
    return this.present(close => ({
      kind: 'dialog',
      title,
      header,
      body: () => content(close),
      actions: actions && (() => actions(close)),
      options,
    }));
  }

  /** Opens a menu where the user pressed. */
  showSectionedMenu<T>(
    sections: readonly MenuSection<T>[],
    point: Point,
    size: MenuSize = {},
  ): Promise<T | null> {
    return this.showMenu(sections, point, size);
  }

  /** Opens a menu at a button. */
  showAnchoredMenu<T>(
    sections: readonly MenuSection<T>[],
    anchor: Anchor,
    options: AnchoredMenuOptions = {},
  ): Promise<T | null> {
    return this.showMenu(sections, anchor, options);
  }

  pressed(at: number): void {
    this.pressedAt = at;
  }

  /** Notes when the layers were first seen. From then on they cover the control that was pressed for them. */
  drawn(at: number): void {
    for (const { id } of this.layers) if (!this.seenAt.has(id)) this.seenAt.set(id, at);
  }

  /** Removes a layer that is out of sight. */
  forget(id: number): void {
    this.seenAt.delete(id);
    this.change(this.layers.filter(layer => layer.id !== id));
  }

  private showMenu<T>(
    sections: readonly MenuSection<T>[],
    place: Anchor | Point,
    options: AnchoredMenuOptions,
  ): Promise<T | null> {
    if (sections.every(section => section.entries.length === 0)) return Promise.resolve(null);
    return this.present<T>(choose => ({
      kind: 'menu',
      sections: sections.map(({ title, entries, footer }) => ({
        title,
        entries: entries.map(({ value, trailing, ...entry }) => ({
          ...entry,
          value: () => choose(value),
          trailing: trailing && (() => trailing(choose)),
        })),
        footer: footer && (() => footer(choose)),
      })),
      place,
      options,
    }));
  }

  private present<T>(contentOf: (close: Close<T>) => LayerContent): Promise<T | null> {
    return new Promise(resolve => {
      const id = ++this.lastId;
      const close: Close<T> = result => {
        // A layer that moves away takes no more answers.
        if (!this.layers.some(layer => layer.id === id && layer.open)) return;
        this.change(this.layers.map(layer => (layer.id === id ? { ...layer, open: false } : layer)));
        leave();
        resolve(result);
      };
      let busyParts = 0;
      const keepOpen = () => {
        busyParts += 1;
        return () => {
          busyParts -= 1;
        };
      };
      let isTyped = false;
      const noteTyping = () => {
        isTyped = true;
      };
      const content = contentOf(close);
      if (this.isSecondPress(content)) return resolve(null);
      const options = content.kind === 'formSheet' ? content.options : {};
      const { hasUnsavedText = () => isTyped, asksWhenTyped } = options;
      const mayClose =
        options.mayClose ?? (asksWhenTyped && (async () => !isTyped || this.showConfirmDialog(givingUp)));
      const closeUnlessBusy = () => {
        if (busyParts === 0) close(null);
      };
      const dismiss = () => {
        if (busyParts > 0 || !mayClose) return closeUnlessBusy();
        // The user is asked only once at a time.
        const endAsking = keepOpen();
        void mayClose().then(may => {
          endAsking();
          if (may) closeUnlessBusy();
        });
      };
      const giveWay = async () => {
        if (busyParts === 0 && hasUnsavedText() && !(await this.confirmLeaving())) return false;
        return closeUnlessBusy();
      };
      this.change([
        ...this.layers,
        { id, content, open: true, dismiss, keepOpen, noteTyping, hasUnsavedText },
      ]);
      const leave = this.openLayers.add(dismiss, giveWay);
    });
  }

  /**
   * Whether this comes from a second press on a control, made before the user could see what the first one opened. That
   * press may take effect much later.
   */
  private isSecondPress(content: LayerContent): boolean {
    const name = pressedName(content);
    const unseen = this.layers.filter(
      ({ id, open }) => open && this.pressedAt < (this.seenAt.get(id) ?? Number.POSITIVE_INFINITY),
    );
    return name !== null && unseen.some(layer => pressedName(layer.content) === name);
  }

  private confirmLeaving(): Promise<boolean> {
    return this.showConfirmDialog({
      title: '还没有保存，要离开吗？',
      message: '接下来要打开别的内容，这里填写的还没有保存。',
      confirmLabel: '离开',
      cancelLabel: '继续编辑',
      isSudden: true,
    });
  }

  private change(layers: readonly Layer[]): void {
    this.layers = layers;
    this.notify();
  }
}

const givingUp: ConfirmQuestion = {
  ...{ title: '放弃填写的内容？', message: '填写的内容还没有保存。' },
  ...{ confirmLabel: '放弃', cancelLabel: '继续编辑', destructive: true },
};

/**
 * A name by which two presses on one control are known. Null for questions and messages, which also come by themselves.
 */
function pressedName(content: LayerContent): string | null {
  if (content.kind === 'formSheet' || content.kind === 'textInput') return content.title;
  if (content.kind !== 'menu') return null;
  return content.sections.flatMap(({ entries }) => entries.map(({ label }) => label)).join('\n');
}

export const presenterKey = new ServiceKey<Presenter>('presenter');
