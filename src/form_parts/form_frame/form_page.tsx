import { type ReactNode, useEffect } from 'react';
import { usePageFrame } from '../../ui_common/pages/page_frame.tsx';
import { PageHeader } from '../../ui_common/pages/page_header.tsx';
import { FormBar, FormFrame, type FormStatus } from './form_frame.tsx';
import styles from './form_page.module.css';

interface FormPageProps {
  readonly title: string;
  /** Buttons beside the title. */
  readonly actions?: ReactNode;
  /** What the button says, where that is something else than 保存. */
  readonly saveLabel?: string;
  readonly form: FormStatus & { mayClose(): Promise<boolean> };
  readonly onSave: () => void;
  /** Called when the user has turned away, and has been asked about what was changed. */
  readonly onLeft: () => void;
  readonly children: ReactNode;
}

/** A form that fills a page which `PageOpener` has opened. */
export function FormPage(props: FormPageProps) {
  const { title, actions, saveLabel = '保存', form, onSave, onLeft, children } = props;
  const frame = usePageFrame();
  useEffect(
    () =>
      frame.beforeLeaving(async () => {
        const mayClose = await form.mayClose();
        if (mayClose) onLeft();
        return mayClose;
      }),
    [frame, form, onLeft],
  );
  return (
    <div className={styles.page}>
      <PageHeader title={title}>{actions}</PageHeader>
      <div className={styles.form}>
        <FormFrame form={form} onSave={onSave}>
          {children}
          <FormBar form={form} onSave={onSave} label={saveLabel} />
        </FormFrame>
      </div>
    </div>
  );
}
