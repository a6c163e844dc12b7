import { OcrService } from '../../ai_client/ocr/ocr_service.ts';
import type { Services } from '../../app_state/services.ts';
import { FormatError } from '../../base/text/format_error.ts';
import type { PickedFile } from '../../platform/files.ts';
import { parseTimetableTable } from './parse_timetable_table.ts';
import type { RecognitionResult } from './recognition_result.ts';

/**
 * Reads the timetable in a picture. Fails with a message for the user, or at once when the signal ends it. `weekCount`:
 * how many weeks the term of its courses has.
 */
export async function recognizeTimetableImage(
  services: Services,
  picture: PickedFile,
  weekCount: number,
  signal: AbortSignal,
): Promise<RecognitionResult> {
  const table = await OcrService.of(services).recognizeTable(picture, signal);
  if (!table) {
    throw new FormatError('没有识别到课表，请保留完整的星期和节次表头，换一张清晰图片后重试。');
  }
  const result = parseTimetableTable(table, weekCount);
  if (result.courses.length === 0) {
    throw new FormatError('没有识别到可用课程，请核对图片是否包含完整的课表结构。');
  }
  return result;
}
