import { RevisionCounter } from '../../base/change/change_notifier.ts';
import { theme } from '../look/theme.tsx';
import type { TextMeasure } from './text_measure.ts';

/** How many widths are kept: more than the screens of a day ask for, but a long session does not pile up texts. */
const mostKept = 50_000;

/** Chinese characters are all as wide as one another. To count them is many times faster than to measure them. */
const squares = /[\u3400-\u4dbf\u4e00-\u9fff]/g;
const square = '国';

/** Measures with the fonts of the page. */
export class PageTextMeasure implements TextMeasure {
  readonly revision = new RevisionCounter();
  textScale = readTextScale();
  private readonly canvas = createCanvas();
  private readonly widths = new Map<string, number>();

  constructor() {
    document.fonts.addEventListener('loadingdone', () => this.startAnew());
    watchTextSize(() => {
      if (readTextScale() !== this.textScale) this.startAnew();
    });
  }

  width(text: string, fontSize: number, fontWeight = 400): number {
    const key = `${fontSize} ${fontWeight} ${text}`;
    let width = this.widths.get(key);
    if (width === undefined) {
      const others = text === square ? text : text.replace(squares, '');
      const count = text.length - others.length;
      if (count > 0) {
        width = count * this.width(square, fontSize, fontWeight) + this.width(others, fontSize, fontWeight);
      } else {
        this.canvas.font = `${fontWeight} ${fontSize * this.textScale}px ${theme.typography.fontFamily}`;
        width = this.canvas.measureText(text).width;
      }
      if (this.widths.size >= mostKept) this.widths.clear();
      this.widths.set(key, width);
    }
    return width;
  }

  private startAnew(): void {
    this.textScale = readTextScale();
    this.widths.clear();
    this.revision.increment();
  }
}

function createCanvas(): CanvasRenderingContext2D {
  const context = document.createElement('canvas').getContext('2d');
  if (!context) throw new Error('No canvas to measure texts with');
  return context;
}

function readTextScale(): number {
  return Number.parseFloat(getComputedStyle(document.documentElement).fontSize) / 16;
}

/** Calls back when the user's text size changes. Nothing tells of that, but what is sized by it changes too. */
function watchTextSize(changed: () => void): void {
  const letter = document.createElement('div');
  letter.style.cssText = 'position: absolute; width: 1rem; visibility: hidden';
  document.body.append(letter);
  new ResizeObserver(changed).observe(letter);
}
