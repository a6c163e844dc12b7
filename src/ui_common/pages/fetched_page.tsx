import { type FunctionComponent, useEffect, useState } from 'react';

/**
 * A page in a file of its own, fetched when it is first shown. `lazy` would hold it back for 300 ms, even when its file
 * is there already.
 */
export function fetchedPage<Props extends object>(
  fetchPage: () => Promise<FunctionComponent<Props>>,
): FunctionComponent<Props> {
  let fetched: FunctionComponent<Props> | null = null;
  // biome-ignore lint/correctness/noComponentHookFactories: called once for each page, where its file is read.
  return function FetchedPage(props: Props) {
    const [Page, setPage] = useState(() => fetched);
    useEffect(() => {
      // Another place may have fetched it since this one was drawn.
      if (fetched) {
        setPage(() => fetched);
        return;
      }
      const show = (page: FunctionComponent<Props>) => {
        fetched = page;
        setPage(() => page);
      };
      const fail = (error: unknown) =>
        setPage(() => {
          // So that it reaches whoever draws something in place of a page that fails.
          throw error;
        });
      fetchPage().then(show, fail);
    }, []);
    return Page && <Page {...props} />;
  };
}
