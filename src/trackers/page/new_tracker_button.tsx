import AddRounded from '@mui/icons-material/AddRounded';
import Button from '@mui/material/Button';
import { useContext } from 'react';
import { ServicesContext } from '../../ui_common/state/services_context.tsx';
import { createTracker } from '../list/create_tracker.tsx';

/** The button beside the title of a block with templates, for whoever wants none of them. */
export function NewTrackerButton({ onPress }: { readonly onPress?: () => void }) {
  const services = useContext(ServicesContext);
  return (
    <Button
      size="small"
      variant="outlined"
      startIcon={<AddRounded />}
      onClick={event => {
        onPress?.();
        void createTracker(services, undefined, event.currentTarget);
      }}
    >
      新建追踪
    </Button>
  );
}
