/** The colours of a card, as values for its styles. */
export interface CardPalette {
  /**
   * Differs for each palette in the list below.
   */
  readonly name: string;
  /**
   * Either a gradient or, as for 燕麦, a plain colour. It therefore has to go into the CSS property
   * background, since background-color takes no gradient.
   */
  readonly background: string;
  /**
   * Its digits come back in the shadow of the same palette, so a change here leaves the old tint
   * there.
   */
  readonly accent: string;
  /**
   * The strongest contrast to the background: darker than body on the light cards, lighter than
   * body on 墨夜.
   */
  readonly title: string;
  /**
   * One step closer to the background than title.
   */
  readonly body: string;
  /** Colour of the lines on ruled paper. */
  readonly line: string;
  /**
   * Fainter than body against the background. In 丁香 it equals the accent.
   */
  readonly meta: string;
  /**
   * Holds the same value as accent in each palette below, but is a value of its own, so both need
   * changing together if they are to stay equal.
   */
  readonly chip: string;
  /**
   * Paler than the accent on the light cards, darker than it on 墨夜.
   */
  readonly dots: string;
  /**
   * Offsets, blur and colour in one value, and 燕麦 lists two shadows. The last two digits of the
   * colour are its alpha: 28 is 40 of 255, about 16 percent.
   */
  readonly shadow: string;
}

/** The colours that the card of a note can have. */
export const cardPalettes: readonly CardPalette[] = [
  {
    name: '珊瑚',
    background: 'linear-gradient(to bottom right, #fff4f2, #ffe9e5)',
    accent: '#ff6e5e',
    title: '#3d1f1a',
    body: '#5f3530',
    line: '#ffcec8',
    meta: '#bb7b74',
    chip: '#ff6e5e',
    dots: '#ffb4ad',
    shadow: '0 8px 20px #ff6e5e28',
  },
  {
    name: '丁香',
    background: 'linear-gradient(to bottom right, #f7f0ff, #eee2ff)',
    accent: '#9b7fd4',
    title: '#2d1f4a',
    body: '#4a3570',
    line: '#ddd0f5',
    meta: '#9b7fd4',
    chip: '#9b7fd4',
    dots: '#cdb8f0',
    shadow: '0 8px 20px #9b7fd428',
  },
  {
    name: '抹茶',
    background: 'linear-gradient(to bottom right, #f2f8f0, #e2f1dc)',
    accent: '#5e9e6e',
    title: '#1a2e20',
    body: '#2e5036',
    line: '#c8e4cc',
    meta: '#6ba878',
    chip: '#5e9e6e',
    dots: '#a8d8b0',
    shadow: '0 8px 20px #5e9e6e28',
  },
  {
    name: '晴空',
    background: 'linear-gradient(to bottom right, #f0f8ff, #deefff)',
    accent: '#4ba3d9',
    title: '#0c2a3e',
    body: '#1d4461',
    line: '#c0defa',
    meta: '#5ba8d6',
    chip: '#4ba3d9',
    dots: '#a8d8f0',
    shadow: '0 8px 20px #4ba3d928',
  },
  {
    name: '奶油',
    background: 'linear-gradient(to bottom right, #fffbf3, #fff4e0)',
    accent: '#d4a56a',
    title: '#2e2010',
    body: '#4d3820',
    line: '#eedfbf',
    meta: '#a07840',
    chip: '#d4a56a',
    dots: '#ead0a0',
    shadow: '0 8px 20px #d4a56a28',
  },
  {
    name: '燕麦',
    background: '#f7f3ee',
    accent: '#b09070',
    title: '#2b1f12',
    body: '#4a3828',
    line: '#dfd5c5',
    meta: '#907860',
    chip: '#b09070',
    dots: '#d0c0a8',
    shadow: '0 6px 18px #b0907022, 0 2px 6px #00000010',
  },
  {
    name: '烟粉',
    background: 'linear-gradient(to bottom right, #fff0f5, #fde0ea)',
    accent: '#d96b8e',
    title: '#40101e',
    body: '#6b2840',
    line: '#f4c0d0',
    meta: '#b87090',
    chip: '#d96b8e',
    dots: '#f0a8c0',
    shadow: '0 8px 20px #d96b8e28',
  },
  {
    name: '墨夜',
    background: 'linear-gradient(to bottom right, #252530, #1a1a24)',
    accent: '#8b6fe8',
    title: '#f0eef8',
    body: '#ccc8e0',
    line: '#3a3848',
    meta: '#8880a8',
    chip: '#8b6fe8',
    dots: '#6860a0',
    shadow: '0 10px 28px #8b6fe866',
  },
];
