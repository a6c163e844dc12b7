import { digitsOf } from '../typed_digits.ts';

/** The number that a field with this text stands for; 1 when there is none. */
export function steppedNumber(text: string, most: number): number {
  return Math.min(Math.max(Number(digitsOf(text)), 1), most);
}
