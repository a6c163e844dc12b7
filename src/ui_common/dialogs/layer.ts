import type { Cancel } from '../../base/time/clock.ts';
import type { AnchoredMenuOptions } from '../menus/anchored_menu_layout.ts';
import type { Anchor, Point } from '../menus/menu_place.ts';
import type { MenuSection } from '../menus/menu_section.ts';

/** Draws a part of a dialog. Runs whenever the dialog is drawn, so hooks belong into a component in it. */
export type Draw = () => unknown;

export interface ConfirmQuestion {
  readonly title: string;
  readonly message: string;
  readonly confirmLabel: string;
  /** The button that turns away, 取消 unless told. */
  readonly cancelLabel?: string;
  /** Whether the answer deletes something, or cannot be taken back in another way. */
  readonly destructive?: boolean;
  /** Whether the question may come while the user types: Enter changes nothing then. */
  readonly isSudden?: boolean;
  /** Whether there is nothing to decide, only to know. */
  readonly isNotice?: boolean;
}

/** One answer to a question that has more than two. */
export interface Choice<T> {
  readonly value: T;
  readonly label: string;
}

export interface ChoiceQuestion<T> {
  readonly title: string;
  readonly message?: string | undefined;
  readonly choices: readonly Choice<T>[];
}

export interface TextInputOptions {
  readonly hint?: string;
  readonly initialText?: string;
  readonly confirmLabel?: string;
  readonly maxLength?: number;
  /** Whether the field tells how much of `maxLength` is used. */
  readonly hasCounter?: boolean;
  /** The question after which the user can delete what is edited. Without one there is no such button. */
  readonly deletePrompt?: string;
}

export interface FormSheetOptions {
  /** The greatest width of the dialog that the sheet is on a wide window. */
  readonly maxWidth?: number;
  /**
   * The height for content that scrolls within itself, or as much of it as the window allows. A sheet always has its
   * full height then.
   */
  readonly filledHeight?: number;
  /** The control at which the dialog opens on a wide window, instead of in the middle. */
  readonly anchor?: Anchor | undefined;
  /** Whether the dialog opens at its control on phones too, as small cards do. */
  readonly isPopoverOnPhones?: boolean;
  /** Whether the content has a head of its own, so that the title is only read out. */
  readonly isTitleHidden?: boolean;
  /** Whether the page behind is darker also when the dialog opens at a control. */
  readonly isDimming?: boolean;
  /** Whether something unfolds in the dialog, which then leaves everything above it in its place. */
  readonly growsDownwards?: boolean;
  /** Whether closing would lose a text. For forms that know better than that something was typed. */
  readonly hasUnsavedText?: () => boolean;
  /** Whether the user is asked before a slip of the hand closes a dialog in which something was typed. */
  readonly asksWhenTyped?: boolean;
  /** Asked however the user turns away. The dialog stays open unless the answer is true. */
  readonly mayClose?: () => Promise<boolean>;
}

export interface SharedDialogOptions {
  readonly titleGap?: number;
  readonly width?: number;
  /** Whether a press beside the dialog leaves it open, since what was typed would be lost. */
  readonly staysOnOutsidePress?: boolean;
}

/** What a layer shows. Each answer that the user gives there closes the layer. */
export type LayerContent =
  | {
      readonly kind: 'confirm';
      readonly question: ConfirmQuestion;
      readonly answer: (confirmed: boolean) => void;
    }
  | {
      readonly kind: 'choice';
      readonly question: ChoiceQuestion<() => void>;
    }
  | {
      readonly kind: 'textInput';
      readonly title: string;
      readonly options: TextInputOptions;
      readonly answer: (text: string) => void;
    }
  | {
      readonly kind: 'formSheet';
      readonly title: string;
      readonly titleButton: Draw | undefined;
      readonly body: Draw;
      readonly options: FormSheetOptions;
    }
  | {
      readonly kind: 'dialog';
      readonly title: string;
      readonly header: Draw | undefined;
      readonly body: Draw;
      readonly actions: Draw | undefined;
      readonly options: SharedDialogOptions;
    }
  | {
      readonly kind: 'menu';
      readonly sections: readonly MenuSection<() => void>[];
      readonly place: Anchor | Point;
      readonly options: AnchoredMenuOptions;
    };

/** One sheet, dialog, popover or menu that the presenter shows. */
export interface Layer {
  readonly id: number;
  readonly content: LayerContent;
  /** Whether the layer still takes answers. False while it moves out of sight. */
  readonly open: boolean;
  readonly dismiss: () => void;
  /** Keeps the user from dismissing the layer until the result is called. */
  readonly keepOpen: () => Cancel;
  /** Notes that the user has typed something, which is not to be lost without a question. */
  readonly noteTyping: () => void;
  readonly hasUnsavedText: () => boolean;
}
