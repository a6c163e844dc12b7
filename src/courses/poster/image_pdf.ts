/*
 * Turns a drawn picture into a PDF of a single page. The picture is scaled to fit between the
 * margins, its pixels are blended onto white and compressed, and a small writer puts the objects
 * together while noting the byte position of each. Objects refer to each other by fixed numbers,
 * so the order in which they are added matters, and `finish` must come last.
 */
import { type DrawnPicture, deflated } from '../../ui_common/picture/drawn_picture.ts';

const shortSide = 595.28;
const longSide = 841.89;
const margin = 24;

/** One sheet of A4 with the picture in its middle. */
export async function encodeImagePdf(picture: DrawnPicture): Promise<Uint8Array> {
  const { width, height } = picture;
  if (width < 1 || height < 1) throw new RangeError('图片尺寸必须大于 0');
  // A square picture counts as wide and gets a landscape page.
  const [pageWidth, pageHeight] = width < height ? [shortSide, longSide] : [longSide, shortSide];
  // The smaller ratio wins, so the whole picture fits and keeps its proportions.
  const scale = Math.min((pageWidth - 2 * margin) / width, (pageHeight - 2 * margin) / height);
  const [drawnWidth, drawnHeight] = [width * scale, height * scale];
  const [x, y] = [(pageWidth - drawnWidth) / 2, (pageHeight - drawnHeight) / 2];
  const [w, h, left, bottom] = [drawnWidth, drawnHeight, x, y].map(length => length.toFixed(3));

  const pdf = new PdfByteWriter();
  // The writer numbers objects from 1 in the order they are added: catalog 1, pages 2, page 3,
  // image 4, drawing commands 5. The references in the texts rely on this.
  pdf.addObject('<< /Type /Catalog /Pages 2 0 R >>');
  pdf.addObject('<< /Type /Pages /Kids [3 0 R] /Count 1 >>');
  pdf.addObject(
    `<< /Type /Page /Parent 2 0 R /MediaBox [0 0 ${pageWidth} ${pageHeight}] /Resources << /XObject << /Im0 4 0 R >> >> /Contents 5 0 R >>`,
  );
  pdf.addStream(
    await deflated(opaquePixels(picture)),
    `/Type /XObject /Subtype /Image /Width ${width} /Height ${height} /ColorSpace /DeviceRGB /BitsPerComponent 8 /Interpolate true /Filter /FlateDecode `,
  );
  // PDF draws an image as a unit square and measures from the bottom left, so the matrix gives its
  // size and its lower left corner.
  pdf.addStream(new TextEncoder().encode(`q\n${w} 0 0 ${h} ${left} ${bottom} cm\n/Im0 Do\nQ\n`));
  return pdf.finish();
}

/** The red, green and blue of each pixel, as it looks on white paper. */
async function* opaquePixels({ width, height, rows }: DrawnPicture) {
  let count = 0;
  // Each piece must hold whole pixels of four bytes, since the reading starts afresh at its first
  // byte.
  for await (const pixels of rows) {
    count += pixels.length;
    const colors = new Uint8Array((pixels.length / 4) * 3);
    for (let from = 0, to = 0; from < pixels.length; from += 4) {
      const opacity = pixels[from + 3] ?? 0;
      for (let channel = 0; channel < 3; channel++) {
        const color = pixels[from + channel] ?? 0;
        // Storing into a byte array cuts off the fraction, so adding 127 first rounds to the
        // nearest value. For colour 100 at opacity 51 this is 57247 / 255, or 224.
        colors[to++] = (color * opacity + 255 * (255 - opacity) + 127) / 255;
      }
    }
    yield colors;
  }
  const expected = width * height * 4;
  // The total is known only once the last piece is read, so a wrong length fails the encoding at
  // its end.
  if (count !== expected) throw new RangeError(`RGBA 数据长度不正确：应为 ${expected}，实际为 ${count}`);
}

/** Numbers the objects of a file and lists at its end where they begin. */
class PdfByteWriter {
  private readonly parts: Uint8Array<ArrayBuffer>[] = [];
  private readonly offsets: number[] = [];
  private length = 0;

  constructor() {
    this.writeText('%PDF-1.4\n%');
    // These bytes tell programs that pass the file on that it is no text.
    this.writeBytes(Uint8Array.of(0xe2, 0xe3, 0xcf, 0xd3, 0x0a));
  }

  addObject(body: string): void {
    this.begin();
    this.writeText(`${body}\nendobj\n`);
  }

  addStream(data: Uint8Array, entries = ''): void {
    this.begin();
    this.writeText(`<< ${entries}/Length ${data.length} >>\nstream\n`);
    this.writeBytes(data);
    this.writeText('\nendstream\nendobj\n');
  }

  async finish(): Promise<Uint8Array> {
    // The length is taken before anything more is written, because it is where the table begins
    // and `startxref` has to name that place.
    const { length, offsets } = this;
    const count = offsets.length + 1;
    // Each entry must be exactly 20 bytes long, which is why there is a space before the line
    // break.
    const places = offsets.map(offset => `${String(offset).padStart(10, '0')} 00000 n \n`);
    this.writeText(`xref\n0 ${count}\n0000000000 65535 f \n${places.join('')}`);
    this.writeText(`trailer\n<< /Size ${count} /Root 1 0 R >>\nstartxref\n${length}\n%%EOF\n`);
    return new Uint8Array(await new Blob(this.parts).arrayBuffer());
  }

  private begin(): void {
    // `push` returns the new count, which is the object's number, and the position is noted before
    // the header is written.
    this.writeText(`${this.offsets.push(this.length)} 0 obj\n`);
  }

  private writeText(text: string): void {
    this.writeBytes(new TextEncoder().encode(text));
  }

  private writeBytes(bytes: Uint8Array): void {
    // Makes a copy, so the caller may reuse its array afterwards.
    this.parts.push(new Uint8Array(bytes));
    this.length += bytes.length;
  }
}
