import 'quill/dist/quill.core.css';
import { useEffect, useRef } from 'react';
import { deviceKey } from '../../../app_state/device_services.ts';
import { useTouchScreen } from '../../../ui_common/segments/use_touch_screen.tsx';
import { useService } from '../../../ui_common/state/services_context.tsx';
import type { NoteEditorState } from '../note_editor.ts';
import { NotePictures } from '../pictures/note_pictures.tsx';
import styles from './note_surface.module.css';
import { QuillSurface } from './quill_surface.tsx';

/** The place where a note is written. Drawn once: what is in it belongs to the editor. */
export function NoteSurface({ editor }: { readonly editor: NoteEditorState }) {
  const device = useService(deviceKey);
  const container = useRef<HTMLDivElement>(null);
  const surface = useRef<QuillSurface>(null);
  const { note } = editor;
  const { phase } = note;
  const isTouch = useTouchScreen();

  useEffect(() => {
    if (!container.current) return;
    // A page that is hidden and shown again keeps its surface.
    surface.current ??= new QuillSurface(container.current, editor, new NotePictures(device));
    editor.attachSurface(surface.current);
  }, [editor, device]);

  useEffect(() => {
    surface.current?.enable(phase === 'open');
    // On a phone the keyboard would cover half of a note that is only to be read.
    if (phase === 'open' && (!isTouch || note.isBlank)) surface.current?.focus();
  }, [note, phase, isTouch]);

  return <div ref={container} className={styles.surface} />;
}
