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
  /** The days of the one that is changed, null for a new one. */
  readonly editedDays: number | null;
  readonly error: string | null;
}

interface Host {
  readonly settings: () => AnniversaryMilestones;
  /** Without new settings only the section itself has changed. */
  readonly onChanged: (settings?: AnniversaryMilestones) => void;
}

/** On which days an anniversary is celebrated, as its form sets it. */
export class AnniversaryMilestoneSection {
  form: NodeForm | null = null;
  /** Until the user has chosen or changed anything, it follows from the milestones. */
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

  /** What was typed earlier. */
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

  /** False when what is typed cannot be taken, which the form then says. */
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

  /** Before the anniversary is saved: what is typed belongs to it. */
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
