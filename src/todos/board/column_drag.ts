import { DragKind } from '../../ui_common/drag/drag_layer.ts';

/** A dragged column by its key, held by its chip or by the handle of its card. */
export const columnDrag = new DragKind<string>('todo column');
