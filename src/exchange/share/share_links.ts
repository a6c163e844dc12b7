import { textForm } from '../../base/text/stored_values.ts';
import type { UserManager } from '../../cloud/session/user_manager.ts';
import { type Reach, reachOf } from '../../platform/private_hosts.ts';

export interface ShareLink {
  readonly address: string;
  readonly reach: Reach;
}

const pathOf = (token: string) => `share/${encodeURIComponent(token)}`;
const scene = 'scene=app_share_success';

/** As the service knows it from outside; else the page where this app reaches the service. */
export async function fetchShareUrlLink(users: UserManager, token: string, pages = ''): Promise<ShareLink> {
  const { ok, data } = await users.postJson(`${pathOf(token)}/url-link?${scene}`);
  const address = ok ? textForm(data?.url_link)?.trim() : null;
  return linkTo(address && URL.canParse(address) ? address : shareWebLink(users.api.baseUrl, token, pages));
}

function shareWebLink(apiAddress: string, token: string, pages: string): string {
  const page = new URL(pages || `${apiAddress}/../share`);
  page.searchParams.append('token', token);
  return page.href;
}

/** The address of a picture, to be scanned with a friend's phone. */
export async function fetchShareCode(users: UserManager, token: string): Promise<string> {
  const url = users.api.buildUserUrl(`${pathOf(token)}/wxacode?${scene}`);
  const { status, headers, text } = await users.api.send({ method: 'GET', url, headers: {} });
  const type = headers.get('content-type')?.[0];
  if (status !== 200 || !type?.startsWith('image/svg')) throw new Error(`No picture, but ${type}`);
  return `data:image/svg+xml,${encodeURIComponent(text)}`;
}

function linkTo(address: string): ShareLink {
  return { address, reach: reachOf(new URL(address).hostname) };
}
