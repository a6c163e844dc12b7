import { type ComponentProps, useRef } from 'react';
import { useRowKeys } from './use_row_keys.tsx';

/** An `ul` that is one stop of Tab: each `li` has a `data-row`. */
export function RowList(props: ComponentProps<'ul'>) {
  const list = useRef<HTMLUListElement>(null);
  return <ul ref={list} {...props} {...useRowKeys(list)} />;
}
