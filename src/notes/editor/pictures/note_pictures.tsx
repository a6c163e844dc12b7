import { fetchPicture, type Outside } from './fetch_picture.ts';

/** Shows the pictures of a note. They come through the host: the page itself may load nothing from elsewhere. */
export class NotePictures {
  private readonly fetched = new Map<string, Promise<string>>();

  constructor(private readonly outside: Outside) {}

  /** Shows the picture of an element that holds its address in `data-address`, and an empty place for it. */
  async show(holder: HTMLElement): Promise<void> {
    const { address = '' } = holder.dataset;
    const place = holder.querySelector('span span') ?? holder;
    const say = (state: string, text: string) => {
      holder.dataset.state = state;
      place.textContent = text;
    };
    say('loading', '图片加载中…');
    try {
      const picture = new Image();
      picture.src = await this.urlOf(address);
      await picture.decode();
      picture.alt = holder.dataset.alt || '网络图片';
      picture.draggable = false;
      say('shown', '');
      place.append(picture);
    } catch {
      this.fetched.delete(address);
      say('failed', `图片暂时无法加载\n${shortAddress(address)}\n重试`);
    }
  }

  private urlOf(address: string): Promise<string> {
    const known = this.fetched.get(address);
    if (known) return known;
    const url = fetchPictureUrl(this.outside, address);
    this.fetched.set(address, url);
    return url;
  }
}

/** The beginning of an address: enough to know the picture by. */
export function shortAddress(address: string): string {
  return address.length > 80 ? `${address.slice(0, 79)}…` : address;
}

/** Fetches a picture. The result is an address that holds the picture itself, so that nobody has to release it. */
export async function fetchPictureUrl(outside: Outside, address: string): Promise<string> {
  const { bytes, type } = await fetchPicture(outside, address);
  const picture = new Blob([bytes], { type });
  return new Promise((resolve, reject) => {
    const reader = new FileReader();
    reader.onload = () => resolve(String(reader.result));
    reader.onerror = () => reject(reader.error);
    reader.readAsDataURL(picture);
  });
}
