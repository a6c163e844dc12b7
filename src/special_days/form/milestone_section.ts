import type { JsonObject } from '../../base/text/json_object.ts';
import type {
  AnniversaryMilestones,
  MilestoneDays,
} from '../../events/special_days/anniversary_milestones.ts';
import { submitMilestone } from '../../events/special_days/milestone_input.ts';
import {
  customTemplateName,
  milestoneTemplates,
  templateNameOf,
} from '../../events/special_days/milestone_templates.ts';

/** A milestone while it is being typed. */
interface NodeForm {
  readonly days: string;
  readonly name: string;
  /** The days of the milestone that is being changed; null for a new one. */
  readonly editedDays: number | null;
  readonly error: string | null;
}

interface Host {
  readonly settings: () => AnniversaryMilestones;
  /** Called without new settings when only the section itself has changed. */
  readonly onChanged: (settings?: AnniversaryMilestones) => void;
}

/** State of the part of an anniversary's form that says on which days it is celebrated. */
export class AnniversaryMilestoneSection {
  form: NodeForm | null = null;
  /** The template that the user has chosen. Null until then: it follows from the milestones. */
  private templateName: string | null = null;

  constructor(private readonly host: Host) {}

  get currentTemplateName(): string {
    return this.templateName ?? templateNameOf(this.host.settings());
  }

  /** Whether something is typed that no milestone says yet. */
  get hasUnsavedText(): boolean {
    const { form } = this;
    if (!form) return false;
    const node = this.host.settings().nodes.find(({ days }) => days === form.editedDays);
    return form.days !== String(node?.days ?? '') || form.name !== (node?.label ?? '');
  }

  /** Takes up what was typed earlier. */
  restore({ days, name, editedDays }: JsonObject): void {
    if (typeof days !== 'string' || typeof name !== 'string') return;
    this.form = { days, name, editedDays: typeof editedDays === 'number' ? editedDays : null, error: null };
  }

  change(changes: Parameters<AnniversaryMilestones['copyWith']>[0]): void {
    this.publishSettings(this.host.settings().copyWith(changes));
  }

  setIncludeStart(includeStart: boolean): void {
    this.publishSettings(this.host.settings().copyWith({ includeStart }), true);
  }

  applyTemplate(name: string): void {
    this.templateName = name;
    const template = milestoneTemplates.find(candidate => candidate.name === name);
    if (!template) {
      this.host.onChanged();
      return;
    }
    this.form = null;
    const { includeStart, nodes } = template;
    this.publishSettings(this.host.settings().copyWith({ includeStart, nodes }));
  }

  openNodeForm(node: MilestoneDays | null): void {
    this.form = {
      days: node ? String(node.days) : '',
      name: node?.label ?? '',
      editedDays: node?.days ?? null,
      error: null,
    };
    this.host.onChanged();
  }

  type(texts: Partial<Pick<NodeForm, 'days' | 'name'>>): void {
    if (this.form) this.form = { ...this.form, ...texts, error: null };
    this.host.onChanged();
  }

  closeNodeForm(): void {
    this.form = null;
    this.host.onChanged();
  }

  removeNode({ days }: MilestoneDays): void {
    if (this.form?.editedDays === days) this.form = null;
    const settings = this.host.settings();
    this.publishSettings(
      settings.copyWith({ nodes: settings.nodes.filter(node => node.days !== days) }),
      true,
    );
  }

  /** Takes the typed milestone. False when it cannot be taken, which the form then says. */
  submitNodeForm(): boolean {
    if (!this.form) return true;
    const outcome = submitMilestone(this.host.settings(), this.form);
    if ('error' in outcome) {
      this.form = { ...this.form, error: outcome.error };
      this.host.onChanged();
      return false;
    }
    this.form = null;
    this.publishSettings(outcome.milestones, true);
    return true;
  }

  /** Takes the typed milestone before the anniversary is saved, since it belongs to that. */
  commitPendingNode(): boolean {
    const { form } = this;
    if (form && form.editedDays === null && form.days === '' && form.name === '') this.closeNodeForm();
    return this.submitNodeForm();
  }

  private publishSettings(settings: AnniversaryMilestones, isCustom = false): void {
    if (this.form) this.form = { ...this.form, error: null };
    if (isCustom) this.templateName = customTemplateName;
    this.host.onChanged(settings);
  }
}
