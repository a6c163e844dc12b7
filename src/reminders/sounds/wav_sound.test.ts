/*
 * Tests validateWavSound with files put together in memory and with the app's own reminder tones.
 * format and samples make the two chunks that a sound needs, and wav wraps them in the outer RIFF
 * chunk. The refused files mostly differ from a good one in a single piece.
 */
import { readFileSync } from 'node:fs';
import { expect, test } from 'vitest';
import { joinBytes } from '../../platform/join_bytes.ts';
import { validateWavSound } from './wav_sound.ts';

const ascii = (text: string) => new TextEncoder().encode(text);

/**
 * Writes the name, a little-endian size, the body and a zero byte if the body is odd: 'abc' takes
 * 4 + 4 + 3 + 1 = 12 bytes. A size larger than the body makes a chunk that promises more than the
 * file holds.
 */
function chunk(name: string, body: Uint8Array, size = body.length): Uint8Array {
  const length = new Uint8Array(4);
  new DataView(length.buffer).setUint32(0, size, true);
  return joinBytes([ascii(name), length, body, new Uint8Array(body.length % 2)]);
}

/**
 * With isOdd the block grows by one byte and the byte rate grows with it, so the two still agree
 * and only the rule for the block size is broken.
 */
function format({ code = 1, channels = 1, rate = 8000, bits = 8, isOdd = false } = {}): Uint8Array {
  const blockAlign = (channels * bits) / 8 + Number(isOdd);
  const view = new DataView(new ArrayBuffer(16));
  view.setUint16(0, code, true);
  view.setUint16(2, channels, true);
  view.setUint32(4, rate, true);
  view.setUint32(8, rate * blockAlign, true);
  view.setUint16(12, blockAlign, true);
  view.setUint16(14, bits, true);
  return chunk('fmt ', new Uint8Array(view.buffer));
}

function wav(...chunks: Uint8Array[]): Uint8Array {
  return chunk('RIFF', joinBytes([ascii('WAVE'), ...chunks]));
}

const samples = (length: number) => chunk('data', new Uint8Array(length));
/**
 * 44,100 samples of 2 channels with 2 bytes each make 176,400 bytes a second, the number used in
 * the tests below.
 */
const stereo = format({ channels: 2, rate: 44_100, bits: 16 });

test('accepts what reminders can ring with, and tells how long it lasts', () => {
  expect(validateWavSound(wav(stereo, samples(5 * 176_400)))).toBe(5_000_000);
  // The odd LIST chunk checks that the padding byte is skipped. Both data chunks count: 4000 bytes
  // at 8000 a second last half a second.
  expect(validateWavSound(wav(chunk('LIST', ascii('abc')), format(), samples(2000), samples(2000)))).toBe(
    500_000,
  );
  const tones = ['default', 'gentle', 'clear', 'urgent'].map(name => `assets/sounds/reminder/${name}.wav`);
  for (const tone of tones) expect(validateWavSound(readFileSync(tone))).toBeGreaterThan(2_000_000);
});

// The last two cases miss by little. 2002 bytes do not divide into blocks of 4, while 4 bytes
// beyond five seconds are one whole block, so that only the length is wrong.
test.each([
  ['a short file', ascii('RIFF'), '请选择 8 MB 以内的 PCM WAV 音频'],
  ['a long file', new Uint8Array(8 * 1024 * 1024 + 1), '请选择 8 MB 以内的 PCM WAV 音频'],
  ['another kind of file', new Uint8Array(100), '文件不是完整的 WAV 音频'],
  ['the first half of a file', wav(format(), samples(2000)).subarray(0, 1000), '文件不是完整的 WAV 音频'],
  ['a chunk that is cut off', wav(format(), chunk('data', new Uint8Array(10), 99)), '音频文件已损坏'],
  ['floating point', wav(format({ code: 3 }), samples(2000)), '仅支持未压缩的 PCM WAV 音频'],
  ['odd blocks', wav(format({ isOdd: true }), samples(2000)), '支持单/双声道、8/16 位 PCM WAV'],
  ['silence without samples', wav(chunk('LIST', new Uint8Array(40))), '音频数据无效'],
  ['half a sample', wav(stereo, samples(2002)), '音频数据无效'],
  ['more than five seconds', wav(stereo, samples(5 * 176_400 + 4)), '音频不能超过 5 秒'],
])('refuses %s', (_, bytes, message) => {
  expect(() => validateWavSound(bytes)).toThrow(message);
});
