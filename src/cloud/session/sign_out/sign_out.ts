import { ValueNotifier } from '../../../base/change/change_notifier.ts';
import type { Clock } from '../../../base/time/clock.ts';
import { failureReason } from '../../../ui_common/feedback/stored_or_told.ts';
import type { AccountData } from './account_data.ts';

/** The session, as far as its end concerns it. */
interface LeavingSession {
  /** Also of one that has expired. */
  userId(): number | null;
  /** Nobody can ask the service any more what it has of the account. */
  isExpired(): boolean;
  /** Of this account, else of the last one that has left something; masked. */
  accountName(): string;
  /** Of this account, as `addressMarks` makes them. */
  addresses(): Promise<readonly string[]>;
  /** Stores that nobody is signed in. Retained: the account has left something here that only it may have. */
  end(isRetained: boolean): Promise<void>;
  /** Stores it once more: of an end that has failed nobody knows whether it took effect. */
  store(): Promise<void>;
  /** Nobody is signed in, from now on. */
  close(): void;
}

interface SignOutNeeds {
  readonly clock: Clock;
  readonly session: LeavingSession;
  /** Null: there is nothing of the account here, as in the examples. */
  data(): AccountData | null;
}

/** Asks whoever wants to sign in whether this account's unsent changes may go, or what may be nowhere else. */
export type AskToGiveUp = (refusal: string, what: 'unsent' | 'lastCopy') => Promise<boolean>;

/** What the service knows of an account. Lost: it was put back to before that, or is another one. */
export type FormerAccount = 'there' | 'deleted' | 'lost';

/** Somebody who wants to sign in. */
interface Newcomer {
  readonly id: number;
  readonly addresses: readonly string[];
  /** What has become of another account. Fails without an answer. */
  findFormer(userId: number): Promise<FormerAccount>;
}

const isUnderWay = '正在退出账号，请稍后重新登录';
const keepsOthersOut = '本机保留了原账号的未上传修改，请先登录原账号恢复，暂不能切换其他账号';
const mayBeLastCopy = '暂时无法确认云端存有原账号在本机的全部内容，请先登录原账号，等同步完成后再切换';

/**
 * How an account leaves this device. It can be cut off anywhere, and the next start ends it: what the cloud has is removed,
 * nothing else, and the session goes last. Only for an account whose changes are given up does it go first.
 */
export class SignOut {
  readonly isRunning = new ValueNotifier(false);
  /** Why the last one has failed. For the user. */
  readonly error = new ValueNotifier<string | null>(null);
  /** Also for the next try. */
  private givesUp = false;

  constructor(private readonly needs: SignOutNeeds) {}

  /** False when somebody is still signed in, or one is under way already. With `givesUp` unsent changes go, too. */
  async run(givesUp = false): Promise<boolean> {
    if (this.isRunning.value) return false;
    const { session, data } = this.needs;
    this.givesUp ||= givesUp;
    this.error.value = null;
    this.isRunning.value = true;
    const left = data();
    try {
      if (!left) await session.end(false);
      else if (this.givesUp) await this.giveUp(left);
      else await this.leave(left);
      session.close();
      this.givesUp = false;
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
    // Without session and owner all was gone but for the mark.
    await this.run(marks.givesUp || !(this.needs.session.userId() || marks.ownerId));
  }

  /** Before this user signs in. What another one has here goes first; gives why that cannot be, for the user. */
  async makeRoomFor(newcomer: Newcomer, askToGiveUp: AskToGiveUp): Promise<string | null> {
    const { session, data } = this.needs;
    const userId = newcomer.id;
    const present = data();
    if (this.isRunning.value) return isUnderWay;
    if (!present) return null;
    try {
      const { ownerId, addresses, isLeaving, givesUp } = await present.marks.read();
      const owner = session.userId() || ownerId;
      if (!isLeaving && owner === null) return null;
      if (owner === userId && !givesUp) {
        this.givesUp = false;
        if (isLeaving) await present.marks.keep(userId);
        return null;
      }
      const isGivenUp = givesUp || owner === null;
      const former = session.userId() ? await session.addresses() : addresses;
      const isSamePerson = former.some(address => newcomer.addresses.includes(address));
      const isHere = !isGivenUp && !isLeaving;
      const isUnsure = isHere && session.isExpired();
      const mayBeLost = owner !== null && isHere && (isSamePerson || isUnsure);
      const state = mayBeLost ? await newcomer.findFormer(owner) : 'there';
      // What is here may be the last copy there is.
      if (isSamePerson && owner !== null && state === 'lost') {
        await present.moveTo(owner, userId);
        return null;
      }
      if (!isGivenUp) await present.saveDrafts();
      const isLocked = !isGivenUp && (await present.hasPendingSyncWork());
      if (isLocked || (isUnsure && state !== 'deleted')) {
        const refusal = `${isLocked ? keepsOthersOut : mayBeLastCopy}。原账号：${session.accountName()}`;
        if (!(await askToGiveUp(refusal, isLocked ? 'unsent' : 'lastCopy'))) return refusal;
      }
      const hasLeft = await this.run(isLocked || isGivenUp);
      return hasLeft ? this.makeRoomFor(newcomer, askToGiveUp) : (this.error.value ?? isUnderWay);
    } catch (error) {
      return failureReason(error);
    }
  }

  private async leave(data: AccountData): Promise<void> {
    const { session, clock } = this.needs;
    const { marks } = data;
    await data.saveDrafts();
    const ownerId = session.userId() || (await marks.read()).ownerId;
    if (!ownerId && (await data.hasPendingSyncWork())) {
      throw new Error('无法确认本地修改所属账号，请重新登录原账号后重试');
    }
    await marks.begin(ownerId, await session.addresses(), clock.instant);
    const isRetained = await data.handleLogoutCleanup(false);
    if (!isRetained) await marks.release();
    await session.end(isRetained);
    await this.end(data);
  }

  private async giveUp(data: AccountData): Promise<void> {
    await data.marks.giveUp(this.needs.clock.instant);
    await this.needs.session.end(false);
    await data.handleLogoutCleanup(true);
    await this.end(data);
  }

  /** Nobody is signed in by now. Where this fails, the next start does it. */
  private async end({ marks }: AccountData): Promise<void> {
    await marks.end().catch(error => console.error('[SignOut]', error));
  }

  /** Else the next start would end a session that goes on. */
  private async goOn({ marks }: AccountData): Promise<void> {
    const { session } = this.needs;
    const userId = session.userId();
    if (!userId || this.givesUp) return;
    try {
      await session.store();
      await marks.keep(userId);
    } catch (error) {
      console.error('[SignOut]', error);
    }
  }
}
