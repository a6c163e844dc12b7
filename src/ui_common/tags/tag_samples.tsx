/*
 * Shows the tag pickers and the chip grid on a page with made-up tags. The buttons open pickers
 * that share one store in memory, so a tag deleted in one is missing in the next, and the result
 * is printed as JSON below them. The grid at the bottom reads the fixed first list instead and
 * does not follow those changes.
 */
import Button from '@mui/material/Button';
import Typography from '@mui/material/Typography';
import { useEffect, useRef, useState } from 'react';
import { presenterKey } from '../dialogs/presenter.ts';
import { useService } from '../state/services_context.tsx';
import { showTagPicker } from './show_tag_picker.tsx';
import { TagChipGrid } from './tag_chip_grid.tsx';
import type { TagPickerItem } from './tag_picker_item.ts';
import styles from './tag_samples.module.css';

/**
 * Covers the awkward cases: a count of zero, a long label, a tag without a colour, and one chip
 * that stands for two keys.
 */
const firstTags: readonly TagPickerItem[] = [
  { key: '1', label: '工作', count: 12, color: 0xff3b82f6 },
  { key: '2', label: '家庭', count: 3, color: 0xffe91e63 },
  { key: '3', label: '报销', count: 0, color: 0xff10b981 },
  { key: '4', label: '出差', count: 128, color: 0xfff59e0b, otherKeys: ['4b'] },
  { key: '5', label: '春季发布会的会场布置与流程安排', count: 1, color: 0xff8b5cf6 },
  { key: '6', label: 'Reading list', count: 7, color: 0xffffeb3b },
  { key: '7', label: '健身', count: 2 },
];

/** Does for the samples what a store of tags does. */
function useSampleTags() {
  // A ref and not state, because the picker asks for the tags right after a change and must get
  // the new list without waiting for a render.
  const tags = useRef(firstTags);
  const change = (changed: readonly TagPickerItem[]) => {
    tags.current = changed;
    // The picker reloads after a rename or a deletion only when it is told true.
    return true;
  };
  return {
    tags: () => tags.current,
    onCreate: async (name: string) => {
      change([...tags.current, { key: name, label: name }]);
      return name;
    },
    onRename: async ({ key }: TagPickerItem, label: string) =>
      change(tags.current.map(tag => (tag.key === key ? { ...tag, label } : tag))),
    onDelete: async ({ key }: TagPickerItem) => change(tags.current.filter(tag => tag.key !== key)),
  };
}

/**
 * The key 4b belongs to the 出差 chip, so the first kind opens with 工作 and 出差 chosen and counts 2.
 * The second leaves out multiple, so one press answers.
 */
const kinds = {
  多个标签: { multiple: true, useTagColors: true, value: ['1', '4b'], title: '选择标签' },
  一个标签: { value: ['2'], title: '选择标签' },
  标签管理: { manages: true, showCounts: true, useTagColors: true, title: '追踪标签管理' },
};

/** Buttons that open one kind of tag picker each. One picker can be open from the start. */
export function TagSamples({ opened }: { readonly opened?: string }) {
  const presenter = useService(presenterKey);
  const store = useSampleTags();
  const [answer, setAnswer] = useState('还没有选择');
  const button = useRef<HTMLButtonElement>(null);
  // Only the button named by opened holds the ref, so it is pressed after the first render. With
  // no match the ref stays null and nothing opens.
  useEffect(() => button.current?.click(), []);
  return (
    <main className={styles.page}>
      <Typography variant="h1">标签</Typography>
      <div className={styles.buttons}>
        {Object.entries(kinds).map(([name, kind]) => (
          <Button
            key={name}
            ref={name === opened ? button : null}
            variant="outlined"
            onClick={async () =>
              setAnswer(JSON.stringify(await showTagPicker(presenter, { ...store, ...kind })))
            }
          >
            {name}
          </Button>
        ))}
      </div>
      <p role="status">{answer}</p>
      <TagChipGrid
        items={firstTags.map(tag => ({ ...tag, selected: tag.key === '1' }))}
        tileWidth={54}
        showCounts
        useTagColors
        onPress={({ label }) => setAnswer(label)}
        onEdit={({ label }) => setAnswer(`编辑${label}`)}
      />
    </main>
  );
}
