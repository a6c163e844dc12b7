import { reachOf } from '../../../src/platform/private_hosts.ts';
import { type Environment, readAddress, wrong } from '../../setting_values.ts';
import type { ModelSettings } from './chat_completions.ts';

export function readModelSettings(env: Environment): ModelSettings | undefined {
  const url = readAddress(env, 'MODEL_URL');
  if (url === undefined) return undefined;
  const { protocol, hostname } = new URL(url);
  // What people ask, and the key, cross no network in plain text.
  if (protocol === 'http:' && reachOf(hostname) !== 'this_computer') throw wrong('MODEL_URL');
  const context = Number(env.MODEL_CONTEXT || 16_000);
  if (!Number.isInteger(context) || context < 2_000) throw wrong('MODEL_CONTEXT');
  return { url, key: env.MODEL_KEY || undefined, name: env.MODEL_NAME || undefined, context };
}
