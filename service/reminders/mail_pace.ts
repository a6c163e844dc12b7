import { ShortMemory } from '../accounts/short_memory.ts';
import { FewAtOnce } from '../few_at_once.ts';
import { minute, type ServiceClock } from '../service_clock.ts';

const few = 5;
const many = 50;

/** Sends as many mails at a time as the server takes, which only shows when it takes no more. */
export class MailPace {
  private readonly mails = new FewAtOnce(few);
  private readonly putOff: ShortMemory<true>;
  private most = many;
  private lastTaken = 0;
  private restsUntil = 0;

  constructor(private readonly clock: ServiceClock) {
    this.putOff = new ShortMemory(clock, minute);
  }

  /** After a failure the server is left alone for a while. */
  get isReady(): boolean {
    return this.clock.instant >= this.restsUntil;
  }

  isPutOff(mail: string): boolean {
    return this.putOff.get(mail) ?? false;
  }

  run(send: () => Promise<void>): Promise<void> {
    return this.mails.run('', send);
  }

  noteTaken(): void {
    this.lastTaken = this.clock.instant;
    this.mails.most = Math.min(this.mails.most + 1, this.most);
  }

  /** Notes a mail that the server may take later. While it takes others, it has just had enough of them. */
  noteFailure(mail: string): void {
    const now = this.clock.instant;
    this.putOff.set(mail, true);
    if (now >= this.lastTaken + minute) this.restsUntil = now + minute;
    this.most = Math.max(1, this.mails.most - 1);
    this.mails.most = this.most;
  }

  /** Begins anew for the next mails, as the server may take more then. */
  end(): void {
    this.most = many;
    this.mails.most = few;
  }
}
