import CheckCircleOutlineRounded from '@mui/icons-material/CheckCircleOutlineRounded';
import EventOutlined from '@mui/icons-material/EventOutlined';
import { type ReactNode, useEffect, useRef, useState } from 'react';
import { SlidingSegmentedTabs, type Tab } from '../../ui_common/segments/sliding_segmented_tabs.tsx';
import { useNotifier } from '../../ui_common/state/use_notifier.tsx';
import { CreateEventWidget } from '../event/create_event_widget.tsx';
import { CreateTodoWidget } from '../todo/create_todo_widget.tsx';
import type { CreateItemState } from './create_item.ts';
import styles from './create_item_widget.module.css';

interface CreateItemWidgetProps {
  /** Made and kept by whoever opens the panel. */
  readonly panel: CreateItemState;
  readonly onSaved: () => void;
}

const tabs: readonly Tab[] = [
  { label: '日程', icon: EventOutlined },
  { label: '待办', icon: CheckCircleOutlineRounded },
];

/** The form of a new item, with a tab for each kind. */
export function CreateItemWidget({ panel, onSaved }: CreateItemWidgetProps) {
  function close() {
    panel.sent();
    onSaved();
  }

  const forms = [
    () => <CreateEventWidget form={panel.event} onSaved={close} />,
    () => <CreateTodoWidget form={panel.todo} onSaved={close} onCreated={() => panel.sent()} />,
  ];
  return (
    <>
      <Header panel={panel} />
      <Pages index={useNotifier(panel.tabs.index)} pages={forms} />
    </>
  );
}

function Header({ panel }: Pick<CreateItemWidgetProps, 'panel'>) {
  const index = useNotifier(panel.tabs.index);
  const isSaving = useNotifier(panel.form.revision, () => panel.form.isSaving);
  const header = useRef<HTMLElement>(null);
  const isByKey = useRef(false);

  // The title of the new form takes the focus, but not from somebody who goes through the tabs with the arrow keys.
  useEffect(() => {
    if (isByKey.current) header.current?.querySelectorAll<HTMLElement>('[role="tab"]')[index]?.focus();
    isByKey.current = false;
  }, [index]);

  return (
    <header
      ref={header}
      className={styles.header}
      onKeyDownCapture={event => {
        isByKey.current = event.key.startsWith('Arrow');
      }}
    >
      <SlidingSegmentedTabs label="类型" controller={panel.tabs} tabs={tabs} enabled={!isSaving} />
    </header>
  );
}

interface PagesProps {
  readonly index: number;
  readonly pages: readonly (() => ReactNode)[];
}

/** Shows one of several pages. The next one slides in from its side while the former leaves to the other. */
function Pages({ index, pages }: PagesProps) {
  const [{ shown, former }, setState] = useState({ shown: index, former: index });
  if (shown !== index) setState({ shown: index, former: shown });
  return (
    <div className={`${styles.pages} ${shown > former ? styles.forwards : ''}`}>
      {pages.map((draw, place) => {
        if (place !== shown && place !== former) return null;
        const isLeaving = place !== shown;
        const motion = isLeaving ? styles.leaving : styles.coming;
        return (
          <div
            // biome-ignore lint/suspicious/noArrayIndexKey: the tabs stay in their places.
            key={place}
            inert={isLeaving}
            className={shown === former ? '' : motion}
            onAnimationEnd={event => {
              if (event.target === event.currentTarget) setState({ shown, former: shown });
            }}
          >
            {draw()}
          </div>
        );
      })}
    </div>
  );
}
