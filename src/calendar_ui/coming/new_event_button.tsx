import AddRounded from '@mui/icons-material/AddRounded';
import { itemEditorKey } from '../../events/operations/item_editor.ts';
import { CvAppBarActionButton } from '../../ui_common/rows/cv_app_bar_action_button.tsx';
import { useService } from '../../ui_common/state/services_context.tsx';

export function NewEventButton() {
  const editor = useService(itemEditorKey);
  return (
    <CvAppBarActionButton
      icon={<AddRounded />}
      tooltip="新建事件"
      onClick={event => editor.showEventEditor({ tab: 'event', anchor: event.currentTarget })}
    />
  );
}
