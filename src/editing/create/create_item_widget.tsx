import CheckCircleOutlineRounded from '@mui/icons-material/CheckCircleOutlineRounded';
import EventOutlined from '@mui/icons-material/EventOutlined';
import HistoryRounded from '@mui/icons-material/HistoryRounded';
import Button from '@mui/material/Button';
import { type ReactNode, useEffect, useRef, useState } from 'react';
import { SpecialDayForm } from '../../special_days/form/special_day_form.tsx';
import { type SpecialDayKind, specialDayKindLabel } from '../../special_days/form/special_day_kind.ts';
import { specialDayKindIcon } from '../../special_days/form/special_day_kind_icon.tsx';
import { TrackerRecordForm } from '../../trackers/editor/tracker_record_form.tsx';
import { SlidingSegmentedTabs, type Tab } from '../../ui_common/segments/sliding_segmented_tabs.tsx';
import { useNotifier } from '../../ui_common/state/use_notifier.tsx';
import { CreateEventWidget } from '../event/create_event_widget.tsx';
import { CreateTodoWidget } from '../todo/create_todo_widget.tsx';
import type { CreateItemState } from './create_item.ts';
import styles from './create_item_widget.module.css';

interface CreateItemWidgetProps {
  /** The state of the panel, made and kept by whoever opens it. */
  readonly panel: CreateItemState;
  readonly onSaved: () => void;
}

const tabs: Readonly<Record<CreateItemState['kinds'][number], Tab>> = {
  event: { label: '日程', icon: EventOutlined },
  todo: { label: '待办', icon: CheckCircleOutlineRounded },
  birthday: specialDayTab('birthday'),
  anniversary: specialDayTab('anniversary'),
  countdown: specialDayTab('countdown'),
  newRecord: { label: '追踪', icon: HistoryRounded },
};

function specialDayTab(kind: SpecialDayKind): Tab {
  return { label: specialDayKindLabel(kind), icon: specialDayKindIcon(kind) };
}

/** The form of a new item, with a tab for each kind. */
export function CreateItemWidget({ panel, onSaved }: CreateItemWidgetProps) {
  function close() {
    panel.sent();
    onSaved();
  }

  const offer = (
    <>
      <GuessedTerm panel={panel} />
      <SpecialDayOffer panel={panel} onSaved={close} />
    </>
  );
  const forms = panel.kinds.map(kind => () => {
    if (kind === 'event') return <CreateEventWidget form={panel.event} offer={offer} onSaved={close} />;
    if (kind === 'newRecord') return <TrackerRecordForm form={panel.record} onSaved={close} />;
    return kind === 'todo' ? (
      <CreateTodoWidget form={panel.todo} offer={offer} onSaved={close} onCreated={() => panel.sent()} />
    ) : (
      <SpecialDayForm form={panel.specialDay(kind)} onSaved={close} />
    );
  });
  return (
    <>
      <Header panel={panel} />
      <Pages index={useNotifier(panel.tabs.index)} pages={forms} />
    </>
  );
}

/** Names the term by whose weeks a day was counted: 第10周周五 is another day in each of two terms. */
function GuessedTerm({ panel }: Pick<CreateItemWidgetProps, 'panel'>) {
  const name = useNotifier(panel.form.revision, () => panel.guessedTerm);
  return name && <p className={styles.term}>按「{name}」的教学周计算</p>;
}

/** Offers to make a birthday of an item: 老婆生日1988年5月20日 would be an event of that year. */
function SpecialDayOffer({ panel, onSaved }: CreateItemWidgetProps) {
  const kind = useNotifier(panel.form.revision, () => panel.specialDayMeant);
  if (!kind) return null;
  const Icon = specialDayKindIcon(kind);

  async function make(meant: SpecialDayKind) {
    if (await panel.makeSpecialDay(meant)) onSaved();
  }

  return (
    <Button fullWidth startIcon={<Icon />} className={styles.offer} onClick={() => make(kind)}>
      存为{specialDayKindLabel(kind)}，每年重复
    </Button>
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
      className={panel.kinds.length > 2 ? styles.wideHeader : styles.header}
      onKeyDownCapture={event => {
        isByKey.current = event.key.startsWith('Arrow');
      }}
    >
      <SlidingSegmentedTabs
        label="类型"
        controller={panel.tabs}
        tabs={panel.kinds.map(kind => tabs[kind])}
        enabled={!isSaving}
        sizeByContent={panel.kinds.length > 2}
      />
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
