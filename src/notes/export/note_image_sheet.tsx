/*
 * Shows a sheet in which a note's card is previewed, adjusted and saved as a picture.
 * `NoteImageSheet` holds one `NoteImageState` and shares it with the card: chips and swatches
 * change that state, and the preview is drawn from it. Saving hands `takePicture` to the state,
 * which thereby gets at the very element that is on screen. While a save runs, the sheet is kept
 * open and its button is disabled.
 */
import SaveAltRounded from '@mui/icons-material/SaveAltRounded';
import Button from '@mui/material/Button';
import CircularProgress from '@mui/material/CircularProgress';
import { useContext, useRef } from 'react';
import { deviceKey } from '../../app_state/device_services.ts';
import type { Services } from '../../app_state/services.ts';
import { useKeepOpen } from '../../ui_common/dialogs/keep_open.tsx';
import { presenterKey } from '../../ui_common/dialogs/presenter.ts';
import { SheetHeader } from '../../ui_common/dialogs/sheet_header.tsx';
import { pictureOfElement } from '../../ui_common/picture/picture_of_element.tsx';
import { PillChip } from '../../ui_common/rows/pill_chip.tsx';
import { ScrollEdgeRow } from '../../ui_common/segments/scroll_edge_row.tsx';
import { ServicesContext } from '../../ui_common/state/services_context.tsx';
import { useViewState } from '../../ui_common/state/use_view_state.tsx';
import { fetchPictureUrl } from '../editor/pictures/note_pictures.tsx';
import type { Note } from '../store/note.ts';
import { type CardPalette, cardPalettes } from './card_palettes.ts';
import styles from './export_sheets.module.css';
import { type NoteCardOptions, NoteImageState } from './note_image.ts';
import { NoteImageCard } from './note_image_card.tsx';

const title = '导出便签图片';
/** Pixels of the picture for one of the card. */
const pictureScale = 3;

/**
 * The sheet draws its own header, so the presenter is told to hide the title it is given. Closing
 * passes on null, as nothing is chosen here that a caller would need.
 */
export async function showNoteImageSheet(services: Services, note: Note): Promise<void> {
  await services
    .get(presenterKey)
    .showAdaptiveFormSheet(title, close => <NoteImageSheet note={note} onClose={() => close(null)} />, {
      maxWidth: 420,
      isTitleHidden: true,
    });
}

interface NoteImageSheetProps {
  readonly note: Note;
  readonly onClose: () => void;
}

export function NoteImageSheet({ note, onClose }: NoteImageSheetProps) {
  const services = useContext(ServicesContext);
  const device = services.get(deviceKey);
  const card = useRef<HTMLDivElement>(null);
  // The ref keeps the function of the first render, so the state is given the same `loadPicture`
  // each time. The `device` it uses is therefore also that of the first render.
  const loadPicture = useRef((address: string) => fetchPictureUrl(device, address)).current;
  const image = useViewState(NoteImageState, { services, note, loadPicture, onSaved: onClose });
  const { isSaving, options, palette } = image;
  // Leaving is held back in two places during a save: here for the sheet as a whole, and below by
  // taking the close handler from the header.
  useKeepOpen(isSaving);

  // Each entry is an option, its label and whether it is offered. Full text is offered only for a
  // long note, and the tag only when it has more than spaces. Leaving out a chip does not change
  // the option behind it.
  const chips: readonly (readonly [keyof NoteCardOptions, string, boolean])[] = [
    ['isRuled', '横线', true],
    ['isFullText', '全文', image.isLong],
    ['showsTag', '标签', note.tag.trim() !== ''],
    ['showsDate', '日期', true],
    ['hasStrip', '色块', true],
  ];

  // Works on the drawn card, so order matters: first the pictures are decoded, then a frame
  // passes, then the element is captured. `allSettled` is used because one undecodable picture
  // would make `Promise.all` reject and end the whole save.
  async function takePicture(): Promise<Uint8Array> {
    // Read when the picture is taken and not while rendering, since the ref is empty until the
    // card is mounted and again once it is gone.
    const element = card.current;
    if (!element) throw new Error('The card is gone');
    // A picture that cannot be read has given way to a placeholder.
    await Promise.allSettled([...element.querySelectorAll('img')].map(picture => picture.decode()));
    // Gives the card a frame to take up what changed while the pictures settled, such as a
    // placeholder in place of a broken one.
    await new Promise(requestAnimationFrame);
    return pictureOfElement(element, pictureScale);
  }

  // A swatch is selected by identity, so the state has to hold the very object from
  // `cardPalettes`; a copy with the same colours would leave every radio button unselected.
  return (
    <div className={styles.sheet}>
      <SheetHeader title={title} onClose={isSaving ? undefined : onClose} />
      <div className={styles.preview}>
        <div className={styles.card} style={{ boxShadow: palette?.shadow }}>
          <NoteImageCard ref={card} image={image} today={device.clock.today} />
        </div>
      </div>
      <ScrollEdgeRow>
        <div className={styles.chips}>
          {chips.map(
            ([option, label, isOffered]) =>
              isOffered && (
                <PillChip
                  key={option}
                  label={label}
                  selected={options[option]}
                  onClick={() => image.toggle(option)}
                />
              ),
          )}
        </div>
      </ScrollEdgeRow>
      <ScrollEdgeRow>
        <div role="radiogroup" aria-label="配色" className={styles.palettes}>
          {cardPalettes.map(choice => (
            <PaletteSwatch
              key={choice.name}
              palette={choice}
              isSelected={choice === palette}
              onSelect={() => image.choosePalette(choice)}
            />
          ))}
        </div>
      </ScrollEdgeRow>
      <Button
        variant="contained"
        size="large"
        fullWidth
        disabled={isSaving}
        startIcon={isSaving ? <CircularProgress size={18} color="inherit" /> : <SaveAltRounded />}
        onClick={() => image.save(takePicture)}
      >
        {isSaving ? '保存中...' : image.hasAlbum ? '保存到相册' : '保存图片'}
      </Button>
    </div>
  );
}

interface PaletteSwatchProps {
  readonly palette: CardPalette;
  readonly isSelected: boolean;
  readonly onSelect: () => void;
}

/** A small card in these colours, to be chosen. */
function PaletteSwatch({ palette, isSelected, onSelect }: PaletteSwatchProps) {
  // `title` is renamed because the module already uses that name for the heading of the sheet. The
  // label encloses the radio button, so a press anywhere on the swatch selects it.
  const { name, background, title: titleColor, accent, line, body } = palette;
  return (
    <label className={styles.swatch} style={{ background, color: body }}>
      <input type="radio" name="note-card-palette" checked={isSelected} onChange={onSelect} />
      <i style={{ background: titleColor }} />
      <i style={{ background: accent }} />
      <i style={{ background: line }} />
      <i style={{ background: line }} />
      <i style={{ background: line }} />
      {name}
    </label>
  );
}
