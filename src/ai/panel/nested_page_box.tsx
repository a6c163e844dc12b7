import { type ReactNode, useContext, useState } from 'react';
import { Services } from '../../app_state/services.ts';
import { PageBoxContext } from '../../ui_common/look/use_screen.tsx';
import { SearchedPages, searchedPagesKey } from '../../ui_common/pages/searched_page.ts';
import { useRoom } from '../../ui_common/split/use_room.tsx';
import { ServicesContext } from '../../ui_common/state/services_context.tsx';
import styles from './nested_page_box.module.css';

/** Surrounds a tab that is shown over the home page: it lays out by this box, and 搜索 stays with the tab behind it. */
export function NestedPageBox({ children }: { readonly children: ReactNode }) {
  const around = useContext(ServicesContext);
  const [services] = useState(() => new Services(around).provide(searchedPagesKey, new SearchedPages()));
  const [room, measure] = useRoom();
  return (
    <div ref={measure} className={styles.box}>
      <ServicesContext value={services}>
        <PageBoxContext value={room}>{children}</PageBoxContext>
      </ServicesContext>
    </div>
  );
}
