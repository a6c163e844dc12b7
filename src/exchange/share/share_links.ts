import { textForm } from '../../base/text/stored_values.ts';
import type { UserManager } from '../../cloud/session/user_manager.ts';
import { type Reach, reachOf } from '../../platform/private_hosts.ts';

export interface ShareLink {
  readonly address: string;
  readonly reach: Reach;
}

const pathOf = (token: string) => `share/${encodeURIComponent(token)}`;
const scene = 'scene=app_share_success';

/** The link as the service knows it from outside. Null when it does not say. */
export async function fetchShareUrlLink(users: UserManager, token: string): Promise<ShareLink | null> {
  const { ok, data } = await users.postJson(`${pathOf(token)}/url-link?${scene}`);
  const address = ok ? textForm(data?.url_link)?.trim() : null;
  return address && URL.canParse(address) ? linkTo(address) : null;
}

/**
 * The link to the page of a share, where this app reaches the service, or where the service has said that it has its
 * pages.
 */
export function shareWebLink(users: UserManager, token: string, pages = ''): ShareLink {
  const page = new URL(pages || `${users.api.baseUrl}/../share`);
  page.searchParams.append('token', token);
  return linkTo(page.href);
}

/** The address of a picture with a code, to be scanned with a friend's phone. */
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
