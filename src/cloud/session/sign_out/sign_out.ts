import { ValueNotifier } from '../../../base/change/change_notifier.ts';
import type { Clock } from '../../../base/time/clock.ts';
import { failureReason } from '../../../ui_common/feedback/stored_or_told.ts';
import type { AccountData, LeavingAccount } from './account_data.ts';

/** The session, as far as its end concerns it. */
interface LeavingSession {
  /** Who is signed in, also when the session has expired. */
  userId(): number | null;
  /** Whether nobody can ask the service any more what it has of the account. */
  isExpired(): boolean;
  /** The account's addresses, as `addressMarks` makes them. */
  addresses(): Promise<readonly string[]>;
  /** Stores that nobody is signed in. */
  end(): Promise<void>;
  /** Stores the session once more: of an end that has failed nobody knows whether it took effect. */
  store(): Promise<void>;
  /** Forgets the session: nobody is signed in from now on. */
  close(): void;
}

interface SignOutNeeds {
  readonly clock: Clock;
  readonly session: LeavingSession;
  /** Null: there is nothing of the account here, as in the examples. */
  data(): AccountData | null;
}

export type HowToLeave = Partial<Pick<LeavingAccount, 'isDeleted' | 'isLastCopy'>>;

/**
 * What the service knows of an account. Lost: the service was put back to before there was one, or is another service.
 */
export type FormerAccount = 'there' | 'deleted' | 'lost';

/** Somebody who wants to sign in. */
interface Newcomer {
  readonly id: number;
  readonly addresses: readonly string[];
  /** What has become of another account. Fails without an answer. */
  findFormer(userId: number): Promise<FormerAccount>;
}

const isUnderWay = '正在退出账号，请稍后重新登录';

/**
 * How an account leaves this device, and comes back to it. What it has not sent rests here meanwhile. Both can be cut off
 * anywhere: the next start ends them as a sign-out. The session goes last, but for an account that was deleted.
 */
export class SignOut {
  readonly isRunning = new ValueNotifier(false);
  /** Why the last sign-out has failed. For the user. */
  readonly error = new ValueNotifier<string | null>(null);
  /** Whether the account was deleted. The next try knows it too. */
  private isDeleted = false;

  constructor(private readonly needs: SignOutNeeds) {}

  /** Signs out. False when somebody is still signed in, or another sign-out is under way. */
  async run({ isDeleted = false, isLastCopy = false }: HowToLeave = {}): Promise<boolean> {
    if (this.isRunning.value) return false;
    const { session, data } = this.needs;
    this.isDeleted ||= isDeleted;
    this.error.value = null;
    this.isRunning.value = true;
    const left = data();
    try {
      if (left) await this.leave(left, isLastCopy || session.isExpired());
      else await session.end();
      session.close();
      this.isDeleted = false;
      return true;
    } catch (error) {
      console.error('退出账号未完成：', error);
      if (left) await this.goOn(left);
      this.error.value = `退出账号未完成：${failureReason(error)}。请重试，若仍失败请联系支持。`;
      return false;
    } finally {
      this.isRunning.value = false;
    }
  }

  /** Ends what an earlier start has begun. */
  async resume(): Promise<void> {
    const marks = await this.needs.data()?.marks.read();
    if (!marks?.isLeaving) return;
    console.info('[LogoutCleanup] 检测到上次退出登录清理中断，补充执行数据清理');
    await this.run(marks);
  }

  /**
   * Prepares this device for a user who is about to sign in: what another one has here goes first, and what rests of
   * this one comes back. Gives why that has failed, else null.
   */
  async makeRoomFor(newcomer: Newcomer): Promise<string | null> {
    const { session, data, clock } = this.needs;
    const present = data();
    if (this.isRunning.value) return isUnderWay;
    if (!present) return null;
    const { marks } = present;
    let isComing = false;
    try {
      const stored = await marks.read();
      const owner = session.userId() || stored.ownerId;
      const isOther = owner !== null && owner !== newcomer.id;
      const mustLeave = stored.isLeaving || isOther;
      if (mustLeave && !(await this.run(stored))) return this.error.value ?? isUnderWay;
      for (const [id, addresses] of await present.restingAccounts()) {
        const isSamePerson = addresses.some(address => newcomer.addresses.includes(address));
        const isFormer = id !== newcomer.id && isSamePerson;
        const state = isFormer ? await newcomer.findFormer(id) : 'there';
        if (state === 'deleted') await present.forget(id);
        if (id !== newcomer.id && state !== 'lost') continue;
        isComing = true;
        await marks.begin(newcomer.id, clock.instant);
        await present.takeIn(id);
        if (id !== newcomer.id) await present.moveTo(id, newcomer.id);
      }
      return null;
    } catch (error) {
      // What has come back rests again: nobody is signed in to whom it could be shown.
      if (isComing) await this.run();
      return failureReason(error);
    }
  }

  private async leave(data: AccountData, isLastCopy: boolean): Promise<void> {
    const { session, clock } = this.needs;
    const { marks } = data;
    if (!this.isDeleted) await data.saveDrafts();
    const stored = session.userId() ? null : await marks.read();
    const userId = session.userId() || stored?.ownerId || null;
    // The account has left, and only its marks remained: what is here now belongs to no account.
    if (!userId && stored?.isLeaving) return marks.end();
    if (!userId && (await data.hasPendingSyncWork())) {
      throw new Error('无法确认本地修改所属账号，请重新登录原账号后重试');
    }
    const addresses = await session.addresses();
    await marks.begin(userId, clock.instant, this.isDeleted);
    // Nobody can send for a deleted account any more, whatever becomes of the rest.
    if (this.isDeleted) await session.end();
    await data.handleLogoutCleanup({ userId, addresses, isDeleted: this.isDeleted, isLastCopy });
    // What is made from here on belongs to nobody, even if the next start has to end this.
    await marks.begin(null, clock.instant);
    if (!this.isDeleted) await session.end();
    // Nobody is signed in by now. Where this fails, the next start does it.
    await marks.end().catch(error => console.error('[SignOut]', error));
  }

  /** Lets the session go on after a sign-out that has failed. Else the next start would end it. */
  private async goOn(data: AccountData): Promise<void> {
    const { session } = this.needs;
    const userId = session.userId();
    if (!userId || this.isDeleted) return;
    try {
      await session.store();
      await data.takeIn(userId);
      await data.marks.keep(userId);
    } catch (error) {
      console.error('[SignOut]', error);
    }
  }
}
