/** How the desktop describes one of its calendars, or what several of them belong to. */
export class CalendarSource {
  private readonly values: ReadonlyMap<string, string>;

  /** `data` is a key file: groups in brackets, and below each its values. */
  constructor(
    readonly id: string,
    data: string,
  ) {
    const values = new Map<string, string>();
    let group = '';
    for (const line of data.split('\n')) {
      group = /^\[(.*)\]$/.exec(line)?.[1] ?? group;
      const [, key, value = ''] = /^([^=#]+)=(.*)$/.exec(line) ?? [];
      if (key) values.set(`${group}/${key}`, unescaped(value));
    }
    this.values = values;
  }

  get isCalendar(): boolean {
    return this.values.has('Calendar/BackendName');
  }

  get parent(): string {
    return this.values.get('Data Source/Parent') ?? '';
  }

  get isSwitchedOn(): boolean {
    return this.values.get('Data Source/Enabled') !== 'false';
  }

  /** The name in a language such as "zh_CN", if the desktop has one in it. */
  nameIn(language: string): string {
    const key = 'Data Source/DisplayName';
    return this.values.get(`${key}[${language}]`) ?? this.values.get(key) ?? '';
  }

  get color(): string {
    const color = this.values.get('Calendar/Color') ?? '';
    const parts = /^rgba?\((\d+),(\d+),(\d+)/.exec(color)?.slice(1) ?? [];
    return parts.length === 0
      ? color
      : `#${parts.map(part => Number(part).toString(16).padStart(2, '0')).join('')}`;
  }

  /** The address at its server; empty when it has none. */
  get address(): string {
    const [host, port, security, path, query] = [
      'Authentication/Host',
      'Authentication/Port',
      'Security/Method',
      'WebDAV Backend/ResourcePath',
      'WebDAV Backend/ResourceQuery',
    ].map(key => this.values.get(key) ?? '');
    if (!host || !path) return '';
    return `${security === 'tls' ? 'https' : 'http'}://${host}:${port}${path}${query && `?${query}`}`;
  }
}

function unescaped(value: string): string {
  const blanks: Readonly<Record<string, string>> = { s: ' ', n: '\n', t: '\t', r: '\r' };
  return value.replace(/\\(.)/g, (_, escaped: string) => blanks[escaped] ?? escaped);
}
