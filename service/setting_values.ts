export type Environment = Readonly<Record<string, string | undefined>>;

/** Without a slash at its end. */
export function readAddress(env: Environment, name: string): string | undefined {
  const address = env[name];
  if (!address) return undefined;
  if (!/^https?:/.test(address) || !URL.canParse(address)) throw wrong(name);
  return address.replace(/\/+$/, '');
}

export function wrong(settings: string): Error {
  return new Error(`设置不正确 (wrong setting): ${settings}`);
}
