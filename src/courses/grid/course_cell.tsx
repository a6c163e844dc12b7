/*
 * Shows a lesson as a button and tells one click from two. Where the course can be edited, a mouse
 * click opens the details only after a short wait, which a double click cancels to edit instead.
 * The context menu is built from the same actions, and an action that is not given leaves out its
 * entry.
 */
import DeleteOutlineRounded from '@mui/icons-material/DeleteOutlineRounded';
import EditRounded from '@mui/icons-material/EditRounded';
import InfoOutlined from '@mui/icons-material/InfoOutlined';
import SwapHorizRounded from '@mui/icons-material/SwapHorizRounded';
import { type MouseEvent, useRef } from 'react';
import { deviceKey } from '../../app_state/device_services.ts';
import type { Cancel } from '../../base/time/clock.ts';
import { presenterKey } from '../../ui_common/dialogs/presenter.ts';
import { useService } from '../../ui_common/state/services_context.tsx';
import type { LessonTileProps } from './grid_props.ts';
import { LessonButton } from './lesson_button.tsx';

/** How long the first click waits for a second one, in milliseconds. */
const doubleClick = 250;

/** A lesson in the week of a wide window. Two clicks edit its course; a menu has the rest. */
export function CourseCell({ lesson, when, display, actions }: LessonTileProps) {
  const { open, edit, adjust, delete: remove } = actions;
  const { course } = lesson;
  const presenter = useService(presenterKey);
  const { clock } = useService(deviceKey);
  // Cancels the wait that is still running. It outlives a new rendering without causing one, and
  // starts as an empty function so that the first click can call it, too.
  const stopWaiting = useRef<Cancel>(() => {});

  function click({ detail }: MouseEvent): void {
    stopWaiting.current();
    // The details would cover the lesson before the second click. Keys have no second one.
    if (edit && detail > 0) stopWaiting.current = clock.after(doubleClick, () => open(lesson));
    else open(lesson);
  }

  async function openMenu(event: MouseEvent): Promise<void> {
    event.preventDefault();
    const { clientX, clientY } = event;
    const changes = [
      { value: () => open(lesson), label: '查看详情', icon: InfoOutlined },
      edit && { value: () => edit(course), label: '编辑课程', icon: EditRounded },
      adjust && { value: () => adjust(lesson), label: '调课 / 停课', icon: SwapHorizRounded },
    ].filter(entry => entry !== undefined);
    const deletion = remove && {
      ...{ value: () => remove(course), label: '删除课程' },
      ...{ icon: DeleteOutlineRounded, destructive: true },
    };
    const sections = [{ entries: changes }, ...(deletion ? [{ entries: [deletion] }] : [])];
    const run = await presenter.showSectionedMenu(sections, { left: clientX, top: clientY });
    // The value of an entry is the function to run. Without a choice there is nothing to call.
    run?.();
  }

  // A browser sends two clicks before the double click, and the second one has started a new wait.
  // Without cancelling it, the details would open over the editor.
  function editAtOnce(): void {
    stopWaiting.current();
    edit?.(course);
  }

  return (
    <LessonButton
      {...{ lesson, when, display }}
      isWide
      onClick={click}
      onDoubleClick={edit && editAtOnce}
      onContextMenu={event => void openMenu(event)}
    />
  );
}
