/** Names one shared instance. The folder that defines a manager exports its key beside it. */
export class ServiceKey<T> {
  declare readonly type: T;

  constructor(readonly name: string) {}
}

/** The shared instances of a running app. Start-up fills it; screens and managers ask it by key. */
export class Services {
  private readonly instances = new Map<string, unknown>();

  provide<T>(key: ServiceKey<T>, instance: T): this {
    this.instances.set(key.name, instance);
    return this;
  }

  find<T>(key: ServiceKey<T>): T | null {
    return (this.instances.get(key.name) as T | undefined) ?? null;
  }

  get<T>(key: ServiceKey<T>): T {
    const instance = this.find(key);
    if (instance === null) throw new Error(`No service ${key.name}`);
    return instance;
  }
}
