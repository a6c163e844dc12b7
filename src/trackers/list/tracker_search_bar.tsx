import { useContext, useState } from 'react';
import { TopSearchBar } from '../../groups/page/top_search_bar.tsx';
import { ServicesContext } from '../../ui_common/state/services_context.tsx';
import { trackerFilterOf } from './tracker_filter.ts';

interface TrackerSearchBarProps {
  readonly onSearch: (text: string) => void;
  readonly onClose: () => void;
}

/** The search field over the header of the page. What was found stays listed when it closes. */
export function TrackerSearchBar({ onSearch, onClose }: TrackerSearchBarProps) {
  const filter = trackerFilterOf(useContext(ServicesContext));
  const [text, setText] = useState(filter.searchText);
  return (
    <TopSearchBar
      hint="搜索追踪"
      value={text}
      onChange={typed => {
        setText(typed);
        onSearch(typed);
      }}
      onClose={onClose}
      onCancel={() => {
        onSearch('');
        onClose();
      }}
    />
  );
}
