import { tab as notes } from '../../notes/note.tab.tsx';
import { tab as todos } from '../../todos/page/todo.tab.tsx';
import { tab as trackers } from '../../trackers/page/record.tab.tsx';
import { NestedPageBox } from './nested_page_box.tsx';

const tabs = { todo: todos, note: notes, record: trackers };

interface ModulePageProps {
  readonly input: keyof typeof tabs;
}

export function ModulePage({ input }: ModulePageProps) {
  const { Page } = tabs[input];
  return (
    <NestedPageBox>
      <Page />
    </NestedPageBox>
  );
}
