/*
 * Shows a page with three groups of notes that can be dragged from one to another. The page keeps
 * which group each note was moved to, and every group filters its own notes from the same list. A
 * drop reports the note to the page, whose new state draws it in the other group.
 */
import { useRef, useState } from 'react';
import { DragKind } from './drag_layer.ts';
import styles from './drag_samples.module.css';
import { useDragSource } from './use_drag_source.tsx';
import { useDropTarget } from './use_drop_target.tsx';

const noteDrag = new DragKind<string>('sampleNote');

/**
 * These six texts are repeated to fill 18 notes. The number in front keeps them apart, as in '1
 * 买菜' and '7 买菜', because the whole text serves as key and payload.
 */
const notes = ['买菜', '给妈妈打电话', '预约体检并带上去年的报告', '交水电费', '还书', '洗车'];
const places = ['收集箱', '工作', '家庭'];

export function DragSamples() {
  // Holds only notes that were moved; one without an entry lies in 收集箱.
  const [placeOf, setPlaceOf] = useState<Readonly<Record<string, string>>>({});
  return (
    <main className={styles.page}>
      <h1>把卡片拖到别的分组</h1>
      {places.map(place => (
        <Column
          key={place}
          place={place}
          notes={Array.from(
            { length: 18 },
            (_, index) => `${index + 1} ${notes[index % notes.length]}`,
          ).filter(note => (placeOf[note] ?? '收集箱') === place)}
          onTake={note => setPlaceOf({ ...placeOf, [note]: place })}
        />
      ))}
    </main>
  );
}

interface ColumnProps {
  readonly place: string;
  readonly notes: readonly string[];
  readonly onTake: (note: string) => void;
}

function Column({ place, notes, onTake }: ColumnProps) {
  const column = useRef<HTMLElement>(null);
  useDragSource(column, pressed => {
    // A press on the heading or between notes finds no item, so nothing is picked up.
    const element = pressed.closest('li');
    const payload = element?.textContent;
    return payload ? { kind: noteDrag, payload, label: payload, element, rest: 220 } : null;
  });
  useDropTarget(column, noteDrag, note => {
    // The group a note already lies in refuses it, so letting go there changes nothing.
    if (notes.includes(note)) return null;
    return {
      key: place,
      label: `移到${place}`,
      show() {
        column.current?.classList.add(styles.taking ?? '');
        return () => column.current?.classList.remove(styles.taking ?? '');
      },
      run: () => onTake(note),
    };
  });
  return (
    <section ref={column} className={styles.column} aria-label={place}>
      <h2>{place}</h2>
      <ul>
        {notes.map(note => (
          // biome-ignore lint/a11y/noNoninteractiveTabindex: Alt and Enter pick it up.
          <li key={note} tabIndex={0} aria-keyshortcuts="Alt+Enter">
            {note}
          </li>
        ))}
      </ul>
    </section>
  );
}
