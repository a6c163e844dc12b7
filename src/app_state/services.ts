/** Names one shared instance. The folder that defines a manager exports its key beside it. */
export class ServiceKey<T> {
  declare readonly type: T;

  constructor(readonly name: string) {}
}

/** The shared instances of a running app. Start-up fills it; screens and managers ask it by key. */
export class Services {
  private readonly instances = new Map<string, unknown>();

  /** `around` are the services of the app: a sample in the gallery adds only its own to them. */
  constructor(private readonly around: Services | null = null) {}

  /**
   * A second instance under one name is refused: it would split the data between those who have asked before and those
   * who ask later.
   */
  provide<T>(key: ServiceKey<T>, instance: T): this {
    if (this.instances.has(key.name)) throw new Error(`There is a service ${key.name} already`);
    this.instances.set(key.name, instance);
    return this;
  }

  /** The services of the whole app, also when asked of a sample's. */
  get app(): Services {
    return this.around?.app ?? this;
  }

  find<T>(key: ServiceKey<T>): T | null {
    return (this.instances.get(key.name) as T | undefined) ?? this.around?.find(key) ?? null;
  }

  get<T>(key: ServiceKey<T>): T {
    const instance = this.find(key);
    if (instance === null) throw new Error(`No service ${key.name}`);
    return instance;
  }
}
