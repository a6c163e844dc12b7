/*
 * Turns samples between -1 and 1 into the bytes of a WAV file, with all numbers little-endian.
 */
import { samplesPerSecond } from '../../platform/microphone.ts';

const headLength = 44;
const loudest = 32_767;

/** A WAV file with one channel of 16 bits, as whoever understands recordings wants it. */
export function writeWav(samples: Float32Array): Uint8Array<ArrayBuffer> {
  const length = samples.length * 2;
  const bytes = new Uint8Array(headLength + length);
  const view = new DataView(bytes.buffer);
  const name = (at: number, text: string) => bytes.set(new TextEncoder().encode(text), at);
  name(0, 'RIFF');
  // Leaves out the first eight bytes, the name and this number: 100 samples give 36 + 200 = 236.
  view.setUint32(4, headLength - 8 + length, true);
  name(8, 'WAVEfmt ');
  view.setUint32(16, 16, true);
  view.setUint16(20, 1, true);
  view.setUint16(22, 1, true);
  view.setUint32(24, samplesPerSecond, true);
  view.setUint32(28, samplesPerSecond * 2, true);
  view.setUint16(32, 2, true);
  view.setUint16(34, 16, true);
  name(36, 'data');
  view.setUint32(40, length, true);
  // Clamped first, since setInt16 wraps around: 1.5 would otherwise become -16386 instead of
  // 32767.
  samples.forEach((sample, index) => {
    view.setInt16(headLength + index * 2, Math.max(-1, Math.min(sample, 1)) * loudest, true);
  });
  return bytes;
}
