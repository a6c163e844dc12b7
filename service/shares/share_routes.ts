/*
 * Answers the app's requests to publish a calendar share and to get its link or QR code, and
 * serves the browser pages that show, export and manage shares. The token that publishing returns
 * goes through `linkOf` into an address, and the pages look it up again on each visit. Managing
 * uses a separate key: a signed-in request obtains it, and the management pages then accept it in
 * place of a session. The app's handlers throw refusals, while the pages answer with notices that
 * a person can read.
 */
import { renderSVG } from 'uqr';
import { newToken } from '../accounts/sessions.ts';
import { SharedMemory } from '../accounts/shared_memory.ts';
import { minute, type ServiceClock } from '../service_clock.ts';
import type { Database } from '../storage/sql.ts';
import { type Call, open, type Route, type Routes, signedIn } from '../web/call.ts';
import { PlainAnswer } from '../web/plain_answer.ts';
import { ExplainedRefusal, invalid, Refusal } from '../web/refusal.ts';
import { centerPage } from './center_page.ts';
import { notice } from './page_frame.ts';
import { type AddressOptions, addressOf } from './share_address.ts';
import { shareFile } from './share_file.ts';
import { sharePage } from './share_page.ts';
import { readSharedItems } from './shared_items.ts';
import { type Share, Shares } from './shares.ts';

interface ShareParts extends AddressOptions {
  readonly clock: ServiceClock;
  readonly database: Database;
}

/** Requests of the app, and the pages that people open in a browser. */
export function shareRoutes(parts: ShareParts): { readonly routes: Routes; readonly pages: Routes } {
  const { clock, database } = parts;
  const shares = new Shares(database, clock);
  /** Users who may manage their shares, by the key in the address of that page. */
  const managers = new SharedMemory(parts, 'share center', 5 * minute);

  async function addShare({ fields, session }: Call) {
    const shared = readSharedItems(fields);
    const ends = fields.integer('expires_at_ms');
    if (ends < 0) throw new Refusal(invalid);
    // Zero means no end, so it passes both checks. The bound matches `isOver`: with the clock at
    // 1000, an end of 1000 is refused and 1001 is accepted.
    if (ends > 0 && ends <= clock.instant) {
      throw new ExplainedRefusal('有效期已经过去，请检查设备的日期和时间');
    }
    return { share: { share_token: await shares.add(session.userId, shared, ends), title: shared.title } };
  }

  async function linkOf({ query, headers }: Call) {
    const token = query.text('token');
    // Looking a share up also marks it as known. From then on, adding the same content again
    // creates a second share instead of replacing this one.
    const share = await shares.find(token);
    if (!share || share.isOver) throw new ExplainedRefusal('分享不存在或已过期');
    return addressOf(`/share?token=${token}`, headers, parts);
  }

  async function drawCode(call: Call) {
    const { address, reach } = await linkOf(call);
    // A phone that scans the code could not reach an address that works on this computer alone.
    if (reach === 'this_computer') throw new ExplainedRefusal('分享页只能在这台电脑上打开，没有二维码');
    return new PlainAnswer('image/svg+xml', renderSVG(address, { border: 2 }));
  }

  const shown = (show: (share: Share, token: string) => PlainAnswer) =>
    page(async ({ query }) => {
      const token = query.text('token');
      const share = await shares.find(token);
      // An ended share gives 410 until a later `add` deletes rows that ended 90 days ago or
      // earlier; after that it gives 404 here.
      if (!share) return notice(404, '找不到这个分享', '链接可能不完整，或者对方已停止分享。');
      return share.isOver
        ? notice(410, '分享已过期', '想继续查看，可以请对方重新分享。')
        : show(share, token);
    });

  const managed = (handle: (userId: number, key: string, call: Call) => Promise<PlainAnswer>) =>
    page(async call => {
      const key = call.query.text('key');
      const userId = await managers.get(key);
      if (!userId) return notice(404, '页面已过期', '请在Corvel日历中重新打开“分享管理”。');
      // The key stays good as long as somebody is busy there.
      await managers.set(key, userId);
      return handle(userId, key, call);
    });

  return {
    routes: {
      'POST /share': signedIn(addShare),
      'POST /share/center': signedIn(async ({ session, headers }) => {
        const key = newToken();
        await managers.set(key, session.userId);
        const { address } = addressOf(`/share/center?key=${key}`, headers, parts);
        return { url_link: address };
      }),
      'POST /share/{token}/url-link': open(async call => {
        const { address, reach } = await linkOf(call);
        return { url_link: address, reach };
      }),
      'GET /share/{token}/wxacode': open(drawCode),
    },
    pages: {
      'GET /share': shown((share, token) => sharePage(share, `share/calendar.ics?token=${token}`)),
      'GET /share/calendar.ics': shown((share, _token) =>
        share.shared.allowsFile
          ? shareFile(share, clock)
          : notice(404, '没有日历文件', '对方没有允许添加到其他日历。'),
      ),
      'GET /share/center': managed(async (userId, key) =>
        centerPage(await shares.ofUser(userId), ({ id }) => `center/stop?key=${key}&share=${id}`),
      ),
      'POST /share/center/stop': managed(async (userId, key, { query }) => {
        // The id is the stored hash, not the token. `end` also matches the user, so the id of
        // somebody else's share deletes nothing.
        await shares.end(userId, query.text('share'));
        // With 303 the browser fetches the list by GET, so reloading does not repeat the POST. The
        // location is relative to `/share/center/stop` and leads to `/share/center`.
        return new PlainAnswer('text/html', '', {
          status: 303,
          headers: { location: `../center?key=${key}` },
        });
      }),
    },
  };
}

/** Whoever opens a page is no app, and is told on a page what goes wrong. */
function page(handle: (call: Call) => Promise<PlainAnswer>): Route {
  return {
    ...open(handle),
    // Replaces whatever `open` set, so it must come after the spread. A status of 503 is kept,
    // while 400 becomes 404.
    refusalAnswer: ({ status }) =>
      status >= 500
        ? notice(status, '暂时打不开', '请稍后再试。')
        : notice(404, '找不到这个页面', '请检查链接是否完整。'),
  };
}
