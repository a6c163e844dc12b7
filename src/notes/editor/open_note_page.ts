import { pageOpenerKey } from '../../app_state/page_opener.ts';
import type { Services } from '../../app_state/services.ts';
import { toastCenterKey } from '../../ui_common/feedback/toast_center.ts';
import { Note } from '../store/note.ts';
import { noteManagerKey } from '../store/note_manager.ts';
import { notePageKey } from './note_page_key.ts';

/** Opens the note to be written in. Nobody can prove here yet that a locked one is theirs. */
export function openNotePage(services: Services, { id, isLock }: Note): void {
  if (isLock) services.get(toastCenterKey).showErrorToast('设备不支持生物识别且未设置密码');
  else services.get(pageOpenerKey).open(notePageKey, id);
}

export async function createNoteFor(services: Services): Promise<void> {
  try {
    openNotePage(services, await services.get(noteManagerKey).createNote(new Note({ colorValue: 0 })));
  } catch {
    services.get(toastCenterKey).showErrorToast('创建便签失败，请重试');
  }
}
