/*
 * Exports a note as Markdown or plain text for the user to copy. `showNoteTextSheet` makes the
 * text first, stops with a toast if it is empty, and otherwise shows it in `NoteTextSheet`. The
 * sheet does not copy anything itself: it closes with an answer, and the waiting function then
 * does the copying.
 */
import ContentCopyRounded from '@mui/icons-material/ContentCopyRounded';
import DescriptionOutlined from '@mui/icons-material/DescriptionOutlined';
import TextSnippetOutlined from '@mui/icons-material/TextSnippetOutlined';
import Button from '@mui/material/Button';
import type { CSSProperties } from 'react';
import type { Services } from '../../app_state/services.ts';
import type { NoteExportFormat } from '../../richtext/export/note_export.ts';
import { copyTextWithToast } from '../../ui_common/cards/copy_text_with_toast.ts';
import { presenterKey } from '../../ui_common/dialogs/presenter.ts';
import { SheetHeader } from '../../ui_common/dialogs/sheet_header.tsx';
import { toastCenterKey } from '../../ui_common/feedback/toast_center.ts';
import type { Note } from '../store/note.ts';
import styles from './export_sheets.module.css';
import { noteExportText } from './note_export_text.ts';

/**
 * Looked up by export format, so a new format needs an entry here. `icon` holds the component
 * itself and not a drawn element.
 */
const looks = {
  markdown: {
    title: '导出 Markdown',
    copy: '复制 Markdown',
    copied: 'Markdown 已复制',
    icon: DescriptionOutlined,
    color: '#2196f3',
  },
  plainText: {
    title: '导出纯文本',
    copy: '复制纯文本',
    copied: '纯文本已复制',
    icon: TextSnippetOutlined,
    color: '#009688',
  },
} as const;

/** Shows the text of a note to be copied. Tells the user when there is none. */
export async function showNoteTextSheet(
  services: Services,
  note: Note,
  format: NoteExportFormat,
): Promise<void> {
  // Made once, so what is copied is exactly what the sheet showed, even if the note changes in the
  // meantime.
  const text = noteExportText(note, format);
  if (text === '') {
    services.get(toastCenterKey).showToast('当前内容为空，暂无可导出的内容');
    return;
  }
  const { title, copied } = looks[format];
  // The copy button closes with true and the header with null, so only the button leads on to
  // copying. This runs after the sheet has answered.
  const wantsCopy = await services
    .get(presenterKey)
    .showAdaptiveFormSheet<boolean>(
      title,
      close => (
        <NoteTextSheet format={format} text={text} onCopy={() => close(true)} onClose={() => close(null)} />
      ),
      { maxWidth: 560, isTitleHidden: true },
    );
  if (wantsCopy) await copyTextWithToast(services, text, { isGone: false }, copied);
}

interface NoteTextSheetProps {
  readonly format: NoteExportFormat;
  readonly text: string;
  readonly onCopy: () => void;
  readonly onClose: () => void;
}

/**
 * The text is put in as a plain string, so Markdown marks such as `#` appear as characters and are
 * not rendered. The colour serves both the header and, as `--format`, the styles.
 */
export function NoteTextSheet({ format, text, onCopy, onClose }: NoteTextSheetProps) {
  const { title, copy, icon, color } = looks[format];
  return (
    <div className={`${styles.sheet} ${styles.textSheet}`} style={{ '--format': color } as CSSProperties}>
      <SheetHeader title={title} icon={icon} color={color} onClose={onClose} />
      {/* biome-ignore lint/a11y/noNoninteractiveTabindex: so that the keyboard can scroll it. */}
      <section aria-label="导出内容" tabIndex={0} className={styles.text}>
        {text}
      </section>
      <Button
        variant="contained"
        size="large"
        fullWidth
        className={styles.copy}
        startIcon={<ContentCopyRounded />}
        onClick={onCopy}
      >
        {copy}
      </Button>
    </div>
  );
}
