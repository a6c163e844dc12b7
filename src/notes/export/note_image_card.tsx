/*
 * Draws a note as a card, from its title down to a footer with tag and date. `NoteImageState`
 * supplies the options, palette, blocks and pictures, and the components answer back to it:
 * `CardContent` reports the measured height, while `Picture` reports failures and asks for another
 * load. A note that is not shown whole is reduced to its first blocks, and text in the last of
 * these ends with an ellipsis when more follow.
 */
import { type CSSProperties, type ReactNode, type Ref, useLayoutEffect, useRef } from 'react';
import type { DateTime } from '../../base/time/date_time.ts';
import { shortAddress } from '../editor/pictures/note_pictures.tsx';
import type { CardBlock, CardRun } from './card_blocks.ts';
import type { CardPalette } from './card_palettes.ts';
import cardStyles from './note_card.css?inline';
import { type NoteImageState, noteCardDate } from './note_image.ts';

interface NoteImageCardProps {
  /**
   * Reaches the outermost element, so that whoever draws the card can turn exactly that element
   * into a picture.
   */
  readonly ref: Ref<HTMLDivElement>;
  readonly image: NoteImageState;
  readonly today: DateTime;
}

/** Number of blocks that are shown of a note that is cut. */
const fewBlocks = 4;

/** The card of a note. It brings its styles along, so that it looks the same wherever it is drawn. */
export function NoteImageCard({ ref, image, today }: NoteImageCardProps) {
  const { options, showsAll, blocks, palette } = image;
  const { note } = image.props;
  // A tag of nothing but spaces counts as none, so the footer gets no empty chip.
  const tag = note.tag.trim();
  const shown = showsAll ? blocks : blocks.slice(0, fewBlocks);
  return (
    <div ref={ref} className="note-card" style={palette && variablesOf(palette)}>
      <style>{cardStyles}</style>
      {options.hasStrip && <div className="strip" />}
      <div className="dots">
        <i />
        <i />
        <i />
      </div>
      <h1>{note.title.trim() || '无标题'}</h1>
      <hr />
      <CardContent image={image}>
        {shown.map((block, index) => (
          // biome-ignore lint/suspicious/noArrayIndexKey: the text of a card never changes.
          <Block key={index} block={block} image={image} isLast={index === fewBlocks - 1} />
        ))}
        {blocks.length === 0 && <p className="nothing">（暂无内容）</p>}
      </CardContent>
      <footer>
        {options.showsTag && tag !== '' && <span className="tag">{tag}</span>}
        {options.showsDate && <span className="date">{noteCardDate(note, today)}</span>}
        <span className="maker">Corvel日历</span>
      </footer>
    </div>
  );
}

interface CardContentProps {
  readonly image: NoteImageState;
  readonly children: ReactNode;
}

/** Measures the content of the card, also once its pictures are there. */
function CardContent({ image, children }: CardContentProps) {
  const content = useRef<HTMLDivElement>(null);
  useLayoutEffect(() => {
    const element = content.current;
    if (!element) return;
    const measure = () => image.contentMeasured(element.offsetHeight);
    // The height is known before the card is first seen.
    measure();
    // Pictures that arrive later change the height without a new `image`, so the effect would not
    // run again; the observer catches them. It also reports once when it starts, so the same
    // height can arrive twice.
    const observer = new ResizeObserver(measure);
    observer.observe(element);
    return () => observer.disconnect();
  }, [image]);
  const { options, showsAll } = image;
  const classes = ['content', options.isRuled && 'ruled', !showsAll && 'cut'];
  return (
    <div ref={content} className={classes.filter(Boolean).join(' ')}>
      {children}
    </div>
  );
}

interface BlockProps {
  readonly block: CardBlock;
  readonly image: NoteImageState;
  /** Whether the block is the last one that is shown of a note that is cut. */
  readonly isLast: boolean;
}

/**
 * Ordered blocks are separate elements, so each one sets the counter from its own number. The
 * level picks the numerals: 0, 1 and 2 give the plain, letter and roman entries, and 3 begins
 * again with the plain one.
 */
function Block({ block, image, isLast }: BlockProps) {
  if (block.kind === 'image') return <Picture address={block.address} image={image} />;
  const { kind, number, level, runs } = block;
  // `isLast` tells only the position, index 3, so the rest is checked here. In a cut note of 7
  // blocks the fourth gets the ellipsis; with exactly 4 nothing is left out and none appears.
  const goesOn = isLast && !image.showsAll && image.blocks.length > fewBlocks;
  return (
    <div className={kind} style={{ '--level': level } as CSSProperties}>
      {kind === 'ordered' && (
        <span className={`number ${numerals[level % 3]}`} style={{ counterReset: `item ${number}` }} />
      )}
      <div className={kind.startsWith('heading') ? undefined : 'words'}>
        {runs.map((run, index) => (
          // biome-ignore lint/suspicious/noArrayIndexKey: the text of a card never changes.
          <span key={index} style={styleOf(run)}>
            {run.text}
          </span>
        ))}
        {goesOn && <span className="more">…</span>}
      </div>
    </div>
  );
}

/** Kinds of numbers by level, as in the editor. */
const numerals = ['', 'letters', 'roman'];

/**
 * An object entry has a url to draw, `'failed'` offers a retry, and a missing entry counts as
 * still loading. An `img` that cannot be shown is reported under its address, the same key that
 * finds the entry.
 */
function Picture({ address, image }: { readonly address: string; readonly image: NoteImageState }) {
  const picture = image.pictures.get(address);
  if (typeof picture === 'object') {
    return (
      <div className="picture">
        <img src={picture.url} alt="网络图片" onError={() => image.pictureFailed(address)} />
      </div>
    );
  }
  return (
    <div className="picture placeholder">
      {picture === 'failed' ? (
        <>
          <span>图片暂时无法加载</span>
          <span>{shortAddress(address)}</span>
          <button type="button" className="retry" onClick={() => image.load(address)}>
            重试
          </button>
        </>
      ) : (
        '图片加载中…'
      )}
    </div>
  );
}

/**
 * `CSSProperties` does not know custom property names, hence the cast; the compiler will not
 * notice a misspelt one.
 */
function variablesOf(palette: CardPalette): CSSProperties {
  return {
    '--background': palette.background,
    '--accent': palette.accent,
    '--title': palette.title,
    '--body': palette.body,
    '--line': palette.line,
    '--meta': palette.meta,
    '--chip': palette.chip,
    '--dots': palette.dots,
  } as CSSProperties;
}

function styleOf({ isBold, isItalic, isUnderlined, isStruck }: CardRun): CSSProperties {
  // Both lines share one CSS property, so they are joined: a run that is underlined and struck
  // gives `underline line-through`. As two separate entries the later would replace the earlier.
  const lines = [isUnderlined && 'underline', isStruck && 'line-through'].filter(Boolean);
  return {
    ...(isBold && { fontWeight: 700 }),
    ...(isItalic && { fontStyle: 'italic' }),
    ...(lines.length > 0 && { textDecoration: lines.join(' ') }),
  };
}
