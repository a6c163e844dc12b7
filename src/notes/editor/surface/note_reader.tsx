/*
 * Shows a document in the same Quill surface that notes are written in, but disabled. React draws
 * only the container; an effect builds the surface in it and hands it each new document.
 */
import 'quill/dist/quill.core.css';
import { useContext, useEffect, useRef } from 'react';
import { deviceKey } from '../../../app_state/device_services.ts';
import { normalizeLinkUrl } from '../../../base/text/urls.ts';
import type { DeltaDocument } from '../../../richtext/delta/delta_document.ts';
import { openOutside } from '../../../ui_common/links/open_outside.ts';
import { ServicesContext } from '../../../ui_common/state/services_context.tsx';
import { NotePictures } from '../pictures/note_pictures.tsx';
import styles from './note_surface.module.css';
import { QuillSurface } from './quill_surface.tsx';

const nothing = () => {};

/** Shows a text as it looks in a note, only to be read. */
export function NoteReader({ document }: { readonly document: DeltaDocument }) {
  const services = useContext(ServicesContext);
  const container = useRef<HTMLDivElement>(null);
  const surface = useRef<QuillSurface>(null);
  useEffect(() => {
    if (!container.current) return;
    // Built on the first run only, since a second Quill must not be put into the same container.
    // Its link handler therefore keeps the `services` of that run.
    surface.current ??= new QuillSurface(
      container.current,
      {
        edited: nothing,
        selected: nothing,
        refused: nothing,
        pasted: nothing,
        openLink: url => void openOutside(services, normalizeLinkUrl(url)),
      },
      new NotePictures(services.get(deviceKey)),
    );
    surface.current.enable(false);
    // Without undo steps, `show` also empties the surface's history.
    surface.current.show(document);
  }, [services, document]);
  return <div ref={container} className={styles.surface} />;
}
