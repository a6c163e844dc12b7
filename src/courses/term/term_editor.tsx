/*
 * Shows the form of one term and closes it once the term is saved or deleted. A single TermEditor
 * holds the values and the rules; the page passes it to each section, which reads from it and
 * writes back through it, and redraws by way of its revision. Saving and deleting both end in
 * closeAfter, which reports the outcome to the opener.
 */
import DeleteOutlineRounded from '@mui/icons-material/DeleteOutlineRounded';
import { useCallback, useContext, useRef, useState } from 'react';
import { FormSection } from '../../form_parts/fields/form_section.tsx';
import { FormPage } from '../../form_parts/form_frame/form_page.tsx';
import { usePageFrame } from '../../ui_common/pages/page_frame.tsx';
import { CvAppBarActionButton } from '../../ui_common/rows/cv_app_bar_action_button.tsx';
import { ServicesContext } from '../../ui_common/state/services_context.tsx';
import { useNotifier } from '../../ui_common/state/use_notifier.tsx';
import type { TermEditorInput } from './open_term_editor.ts';
import { PeriodSection } from './period_section.tsx';
import styles from './term_editor.module.css';
import { TermEditor } from './term_editor.ts';
import { TermInformation, TermReminder } from './term_information.tsx';

/** A term: when it is, what reminds of its lessons, and the periods of its days. */
export function TermEditorPage({ input }: { readonly input: TermEditorInput }) {
  const services = useContext(ServicesContext);
  const frame = usePageFrame();
  // The initialiser function runs only for the first render, so typed values survive redraws. A
  // later change of input does not make a new editor.
  const [editor] = useState(() => new TermEditor(services, input));
  useNotifier(editor.revision);
  const fields = useRef<HTMLDivElement>(null);
  const leave = useCallback(() => input.onClosed(null), [input]);

  // Closes the page only when the work gives true, so a declined deletion leaves the form open.
  // After a deletion the opener gets null, as when the form is left, since only storing sets
  // editor.saved. A failed attempt without a title puts the cursor in the name, the first textarea
  // inside the fields.
  async function closeAfter(work: Promise<boolean>): Promise<void> {
    if (await work) {
      frame.close();
      input.onClosed(editor.saved);
    } else if (!editor.hasTitle) fields.current?.querySelector('textarea')?.focus();
  }

  const save = () => closeAfter(editor.save());

  return (
    <FormPage
      title={editor.isNew ? '新建学期' : '编辑学期'}
      form={editor}
      onSave={save}
      onLeft={leave}
      actions={
        !editor.isNew && (
          <CvAppBarActionButton
            icon={<DeleteOutlineRounded />}
            tooltip="删除学期"
            size={44}
            onClick={() => closeAfter(editor.deleteTerm())}
          />
        )
      }
    >
      <div ref={fields} className={styles.fields}>
        <FormSection title="学期信息">
          <TermInformation editor={editor} onSave={save} />
        </FormSection>
        <TermReminder editor={editor} />
        <PeriodSection editor={editor} insertsPeriods={input.insertsPeriods} />
      </div>
    </FormPage>
  );
}
