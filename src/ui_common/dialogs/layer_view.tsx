/*
 * Turns one layer of the presenter into the component that its kind of content calls for. Every
 * branch passes on the layer and onExited, while answers go back through the functions that the
 * content carries. Menus, confirmations and choices have components of their own; the other kinds
 * fill a DialogFrame.
 */
import { AnchoredMenu, SectionedMenu } from '../menus/sectioned_menu.tsx';
import { ChoiceDialog } from './choice_dialog.tsx';
import { ConfirmDialog } from './confirm_dialog.tsx';
import { DialogFrame } from './dialog_frame.tsx';
import { drawn } from './drawn.tsx';
import type { Layer } from './layer.ts';
import { TextInputDialogBody } from './text_input_dialog_body.tsx';

interface LayerViewProps {
  readonly layer: Layer;
  readonly onExited: () => void;
}

export function LayerView({ layer, onExited }: LayerViewProps) {
  const { content } = layer;
  const shared = { layer, onExited };
  switch (content.kind) {
    case 'menu': {
      const { sections, place, options } = content;
      // Anchor and Point carry no tag, so the method that an anchor has tells them apart.
      return 'getBoundingClientRect' in place ? (
        <AnchoredMenu {...shared} sections={sections} anchor={place} options={options} />
      ) : (
        <SectionedMenu {...shared} sections={sections} point={place} size={options} />
      );
    }
    case 'confirm':
      return <ConfirmDialog {...shared} question={content.question} answer={content.answer} />;
    case 'choice':
      return <ChoiceDialog {...shared} question={content.question} />;
    // 取消 goes through dismiss and not through answer, so that a busy layer stays open and the
    // promise gives null.
    case 'textInput':
      return (
        <DialogFrame {...shared} title={content.title} isSheetOnPhones width={360}>
          <TextInputDialogBody
            label={content.title}
            options={content.options}
            answer={content.answer}
            onCancel={layer.dismiss}
          />
        </DialogFrame>
      );
    case 'formSheet': {
      // Takes out the options that DialogFrame knows by another name or in the opposite sense; the
      // rest, such as anchor, is passed on unchanged.
      const { maxWidth = 360, isPopoverOnPhones = false, isTitleHidden = false, ...place } = content.options;
      return (
        <DialogFrame
          {...shared}
          title={content.title}
          header={isTitleHidden ? null : undefined}
          titleButton={drawn(content.titleButton)}
          isSheetOnPhones={!isPopoverOnPhones}
          width={maxWidth}
          {...place}
        >
          {drawn(content.body)}
        </DialogFrame>
      );
    }
    case 'dialog':
      return (
        <DialogFrame
          {...shared}
          title={content.title}
          header={content.header && drawn(content.header)}
          actions={drawn(content.actions)}
          {...content.options}
        >
          {drawn(content.body)}
        </DialogFrame>
      );
  }
}
