import type { Cancel } from '../../base/time/clock.ts';
import type { AnchoredMenuOptions } from '../menus/anchored_menu_layout.ts';
import type { Anchor, Point } from '../menus/menu_place.ts';
import type { MenuSection } from '../menus/menu_section.ts';

/** Draws a piece of a dialog. Runs whenever the dialog is drawn, so hooks belong into a component in it. */
export type Draw = () => unknown;

export interface ConfirmQuestion {
  readonly title: string;
  readonly message: string;
  readonly confirmLabel: string;
  /** 取消 unless told. */
  readonly cancelLabel?: string;
  /** For what cannot be taken back. */
  readonly destructive?: boolean;
  /** It may come while the user types: Enter changes nothing then. */
  readonly isSudden?: boolean;
  /** There is nothing to decide, only to know. */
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
  /** Tells how much of that is used. */
  readonly hasCounter?: boolean;
  /** Offers to delete what is edited, after this question. */
  readonly deletePrompt?: string;
}

export interface FormSheetOptions {
  /** Of the dialog that it is on a wide window. */
  readonly maxWidth?: number;
  /** For what scrolls within itself: so high, or as high as the window allows. A sheet is always that high. */
  readonly filledHeight?: number;
  /** On a wide window it opens at this control instead of in the middle. */
  readonly anchor?: Anchor | undefined;
  /** For small cards: opens at its control on phones too. */
  readonly isPopoverOnPhones?: boolean;
  /** The content has a head of its own; the title is only read out. */
  readonly isTitleHidden?: boolean;
  /** Also at a control, the page behind it is darker. */
  readonly isDimming?: boolean;
  /** What is unfolded in the dialog leaves everything above it in its place. */
  readonly growsDownwards?: boolean;
  /** Where it is not enough to know that something was typed. */
  readonly hasUnsavedText?: () => boolean;
  /** A slip does not cost what was typed: the user is asked first. */
  readonly asksWhenTyped?: boolean;
  /** Asked however the user turns away. It stays open unless the answer is true. */
  readonly mayClose?: () => Promise<boolean>;
}

export interface SharedDialogOptions {
  readonly titleGap?: number;
  readonly width?: number;
  /** A press beside it does not turn away: what was typed would be lost. */
  readonly staysOnOutsidePress?: boolean;
}

/** What to draw. All that answers in it closes the layer. */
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
  /** False while it moves out of sight. */
  readonly open: boolean;
  readonly dismiss: () => void;
  /** Until the call returned, the user cannot dismiss it. */
  readonly keepOpen: () => Cancel;
  /** What was typed is not to be lost without a question. */
  readonly noteTyping: () => void;
  readonly hasUnsavedText: () => boolean;
}
