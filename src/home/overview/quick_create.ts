import type { Services } from '../../app_state/services.ts';
import { textForm } from '../../base/text/stored_values.ts';
import { itemEditorKey } from '../../events/operations/item_editor.ts';
import { formDraftsKey } from '../../form_parts/drafts/form_drafts.ts';
import { ViewState } from '../../ui_common/state/view_state.ts';
import { overviewBoardKey } from '../boards/card_board.ts';

interface QuickCreateProps {
  readonly services: Services;
}

type ItemKind = 'event' | 'todo';

const draftOfBox = 'quickCreate';

/** State of the box for a plan in the user's own words, out of which a form makes an item. */
export class QuickCreateState extends ViewState<QuickCreateProps> {
  private readonly drafts = this.props.services.get(formDraftsKey);
  /** The typed words. They stay until something was made of them. */
  sentence = this.draft;
  kind: ItemKind = 'event';
  private isOpen = false;

  override start(): void {
    this.listen(this.drafts.replaced, () => this.write(this.draft));
  }

  write(sentence: string): void {
    this.drafts.keep(draftOfBox, sentence ? { sentence } : null);
    this.update(() => {
      this.sentence = sentence;
    });
  }

  chooseKind(kind: ItemKind): void {
    this.update(() => {
      this.kind = kind;
    });
  }

  async openEditor(): Promise<void> {
    // The button may be pressed again before the form covers it.
    if (this.isOpen) return;
    this.isOpen = true;
    const { services } = this.props;
    const { sentence: text, kind: tab } = this;
    const isSaved = await services
      .get(itemEditorKey)
      .showEventEditor({ tab, text })
      .finally(() => {
        this.isOpen = false;
      });
    if (!isSaved) return;
    services.get(overviewBoardKey).report('quick_create');
    if (this.sentence === text) this.write('');
  }

  private get draft(): string {
    return textForm(this.drafts.read(draftOfBox)?.sentence) ?? '';
  }
}
