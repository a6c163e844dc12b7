import { safeFileName } from '../../base/text/file_name.ts';

/** The name of the file, without its ending. */
export function completeTimetableFileName(termName: string): string {
  return `${safeFileName(termName.trim()) || '课程表'}_完整课程表`;
}
