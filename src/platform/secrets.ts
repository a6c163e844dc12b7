/** Passwords and tokens. They are stored encrypted. */
export interface Secrets {
  read(key: string): Promise<string | null>;
  write(key: string, value: string): Promise<void>;
  remove(key: string): Promise<void>;
}
