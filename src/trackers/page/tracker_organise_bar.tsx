import { useEndOnBack } from '../../ui_common/dialogs/use_end_on_back.tsx';
import { BatchSelectionBar } from '../../ui_common/selection/batch_selection_bar.tsx';
import { moveItemsToGroup } from '../list/move_trackers.tsx';
import type { TrackerPageState } from './tracker_page.ts';

/** What can be done with the trackers that are chosen on the page. Draws nothing unless trackers are being chosen. */
export function TrackerOrganiseBar({ page }: { readonly page: TrackerPageState }) {
  useEndOnBack(page.batchMode && page.props.isSinglePane, () => page.leaveBatchMode());
  if (!page.batchMode) return null;
  const { chosenItemNames } = page;

  async function moveBatchSelection(): Promise<void> {
    if (await moveItemsToGroup(page.props.services, chosenItemNames)) page.leaveBatchMode();
  }

  return (
    <BatchSelectionBar
      text={`已选 ${chosenItemNames.length} 个`}
      moveLabel="移动已选项目到分组"
      onSelectAll={() => page.toggleSelectAllVisible()}
      onMove={chosenItemNames.length > 0 ? moveBatchSelection : null}
      onEnd={() => page.leaveBatchMode()}
    />
  );
}
