import type { Http } from '../../../platform/http.ts';
import { fetchPicture } from './fetch_picture.ts';

/** Shows the pictures of a note. They come through the host: the page itself may load nothing from elsewhere. */
export class NotePictures {
  private readonly fetched = new Map<string, Promise<string>>();

  constructor(private readonly http: Http) {}

  /** The picture holds its address in `data-address`. */
  readonly show = async (picture: HTMLImageElement): Promise<void> => {
    const { address = '', alt } = picture.dataset;
    picture.dataset.state = 'loading';
    picture.alt = '图片加载中…';
    try {
      picture.src = await this.urlOf(address);
      await picture.decode();
      picture.dataset.state = 'shown';
      picture.alt = alt || '网络图片';
    } catch {
      this.fetched.delete(address);
      picture.removeAttribute('src');
      picture.dataset.state = 'failed';
      picture.alt = '图片暂时无法加载，点按重试';
    }
  };

  dispose(): void {
    for (const url of this.fetched.values()) void url.then(URL.revokeObjectURL, () => {});
    this.fetched.clear();
  }

  private urlOf(address: string): Promise<string> {
    const known = this.fetched.get(address);
    if (known) return known;
    const url = fetchPicture(this.http, address).then(({ bytes, type }) =>
      URL.createObjectURL(new Blob([bytes], { type })),
    );
    this.fetched.set(address, url);
    return url;
  }
}
