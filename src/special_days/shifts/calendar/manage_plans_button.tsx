/*
 * Shows a button that opens the list of shift plans through the page opener found among the
 * services.
 */
import Button from '@mui/material/Button';
import { pageOpenerKey } from '../../../app_state/page_opener.ts';
import { useService } from '../../../ui_common/state/services_context.tsx';
import { shiftPlanListPageKey } from '../shift_pages.ts';

export function ManagePlansButton() {
  const pages = useService(pageOpenerKey);
  return <Button onClick={() => pages.open(shiftPlanListPageKey)}>管理</Button>;
}
