/*
 * Decides whether a file is a complete PCM WAV sound of at most five seconds, and gives its length
 * in microseconds. validateWavSound checks the size and the outer header, then walks the chunks,
 * where readFormat judges the format and the data sizes are added up. Each refusal is a
 * FormatError with its own text.
 */
import { FormatError } from '../../base/text/format_error.ts';
import { type Duration, microsPerSecond } from '../../base/time/duration.ts';

const headerLength = 44;
const mostBytes = 8 * 1024 * 1024;
const mostSeconds = 5;

interface SoundFormat {
  readonly byteRate: number;
  readonly blockAlign: number;
}

/** How long a sound of the user's lasts. Fails with a text for the user when reminders cannot ring with it. */
export function validateWavSound(bytes: Uint8Array): Duration {
  if (bytes.length < headerLength || bytes.length > mostBytes)
    throw new FormatError('请选择 8 MB 以内的 PCM WAV 音频');
  // The bytes may be a part of a larger buffer, so their offset has to be carried along, here and
  // for the view that readFormat gets.
  const view = new DataView(bytes.buffer, bytes.byteOffset, bytes.byteLength);
  const nameAt = (position: number) => String.fromCharCode(...bytes.subarray(position, position + 4));
  // The stated size leaves out the first 8 bytes: a file of 100 bytes has to say 92.
  const isWhole = view.getUint32(4, true) + 8 === bytes.length;
  if (nameAt(0) !== 'RIFF' || nameAt(8) !== 'WAVE' || !isWhole)
    throw new FormatError('文件不是完整的 WAV 音频');

  let format: SoundFormat | null = null;
  let dataLength = 0;
  // Each round moves on by at least 8 bytes, so even chunks of size 0 cannot hold the loop. A rest
  // of fewer than 8 bytes is ignored.
  for (let position = 12; position + 8 <= bytes.length; ) {
    const size = view.getUint32(position + 4, true);
    const body = position + 8;
    if (body + size > bytes.length) throw new FormatError('音频文件已损坏');
    if (nameAt(position) === 'fmt ')
      format = readFormat(new DataView(view.buffer, view.byteOffset + body, size));
    if (nameAt(position) === 'data') dataLength += size;
    // An odd chunk is followed by a byte without a meaning.
    position = body + size + (size % 2);
  }
  // Data may come before the format, so both are judged only after the walk. readFormat lets
  // through only blocks of 1, 2 or 4 bytes, so the division is never by zero.
  if (!format || dataLength === 0 || dataLength % format.blockAlign !== 0)
    throw new FormatError('音频数据无效');
  // Exactly five seconds still pass: at 176,400 bytes a second, that is 882,000 bytes.
  if (dataLength > mostSeconds * format.byteRate) throw new FormatError('音频不能超过 5 秒');
  return Math.floor((dataLength * microsPerSecond) / format.byteRate);
}

/**
 * The length is tested first, since reading the 16 bytes of fields from a shorter chunk would
 * throw a RangeError instead of the text for the user.
 */
function readFormat(chunk: DataView): SoundFormat {
  if (chunk.byteLength < 16 || chunk.getUint16(0, true) !== 1)
    throw new FormatError('仅支持未压缩的 PCM WAV 音频');
  const channels = chunk.getUint16(2, true);
  const sampleRate = chunk.getUint32(4, true);
  const byteRate = chunk.getUint32(8, true);
  const blockAlign = chunk.getUint16(12, true);
  const bits = chunk.getUint16(14, true);
  const isPlayable =
    (channels === 1 || channels === 2) &&
    (bits === 8 || bits === 16) &&
    sampleRate >= 8000 &&
    sampleRate <= 96_000 &&
    blockAlign === (channels * bits) / 8 &&
    byteRate === sampleRate * blockAlign;
  if (!isPlayable) throw new FormatError('支持单/双声道、8/16 位 PCM WAV');
  return { byteRate, blockAlign };
}
