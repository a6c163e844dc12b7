import { type FunctionComponent, useEffect, useState } from 'react';
import { fetchSurely } from '../../platform/browser/fetch_surely.tsx';
import { Waiting } from './page_boundary.tsx';

type FetchedPage<Props> = FunctionComponent<Props> & {
  /** Fetches the page before it is shown, which then comes without a frame in between. */
  readonly fetch: () => Promise<void>;
};

/** Milliseconds until the page shows that it is being fetched. Most are there before anybody would notice. */
const patience = 600;

/**
 * A page in a file of its own, fetched when it is first shown. `lazy` would hold it back for 300 ms, even when its file
 * is there already.
 */
export function fetchedPage<Props extends object>(
  fetchPage: () => Promise<FunctionComponent<Props>>,
): FetchedPage<Props> {
  let fetched: FunctionComponent<Props> | null = null;
  const fetch = async () => {
    fetched = await fetchSurely(fetchPage);
  };
  // biome-ignore lint/correctness/noComponentHookFactories: called once for each page, where its file is read.
  function FetchedPage(props: Props) {
    const [Page, setPage] = useState(() => fetched);
    const [isSlow, setSlow] = useState(false);
    useEffect(() => {
      // The page may have been fetched for another place since this one was drawn.
      if (fetched) {
        setPage(() => fetched);
        return;
      }
      const show = () => setPage(() => fetched);
      const fail = (error: unknown) =>
        setPage(() => {
          // Thrown here, the error reaches whoever draws something in place of a page that fails.
          throw error;
        });
      const slow = setTimeout(() => setSlow(true), patience);
      fetch()
        .then(show, fail)
        .finally(() => clearTimeout(slow));
      return () => clearTimeout(slow);
    }, []);
    return Page ? <Page {...props} /> : isSlow && <Waiting />;
  }
  return Object.assign(FetchedPage, { fetch });
}
