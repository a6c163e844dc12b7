/*
 * Reads how to reach the language model from the environment; without an address the result is
 * `undefined`.
 */
import { type Environment, readTrustedAddress, wrong } from '../../setting_values.ts';
import type { ModelSettings } from './chat_completions.ts';

export function readModelSettings(env: Environment): ModelSettings | undefined {
  const url = readTrustedAddress(env, 'MODEL_URL');
  if (url === undefined) return undefined;
  // An empty value counts as unset; `16k` becomes NaN and is thrown below.
  const context = Number(env.MODEL_CONTEXT || 16_000);
  if (!Number.isInteger(context) || context < 2_000) throw wrong('MODEL_CONTEXT');
  return { url, key: env.MODEL_KEY || undefined, name: env.MODEL_NAME || undefined, context };
}
