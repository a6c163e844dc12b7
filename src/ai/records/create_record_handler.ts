import { isJsonObject, type JsonObject } from '../../base/text/json_object.ts';
import { textForm } from '../../base/text/stored_values.ts';
import type { DateTime } from '../../base/time/date_time.ts';
import { recordManagerKey } from '../../trackers/data/record_manager.ts';
import { recordTimeOf, TrackerRecord } from '../../trackers/data/tracker_record.ts';
import type { ActionHandler } from '../conversation/action_request.ts';
import { trackersForAi } from '../conversation/private_items.ts';
import { truncateItemsForService } from '../conversation/truncate_items.ts';
import { explainFailure } from '../dates/answer_steps.ts';
import { proposeItems } from '../items/create_handlers.ts';
import { readAiTime } from '../items/read_drafts.ts';
import { matchKnownRecordName } from './record_names.ts';

/** Proposes records. Nothing is stored before the user has confirmed the card. */
export const createRecord: ActionHandler = async request => {
  const { services, context, askedAt } = request;
  request.showProgress('createRecord');
  const trackers = services.get(recordManagerKey);
  await trackers.whenLoaded();
  const answer = await explainFailure(
    '记录追踪失败：',
    request.ask('extract-record', {
      recordData: JSON.stringify(truncateItemsForService(context.recordMaps).items),
      recordCategoryData: JSON.stringify([...trackersForAi(services)].sort()),
    }),
  );
  if (!isJsonObject(answer)) return request.addAssistantText('追踪记录解析失败，请换一种说法再试。');
  const list = Array.isArray(answer.records)
    ? answer.records.filter(isJsonObject)
    : textForm(answer.name)?.trim()
      ? [answer]
      : [];
  if (list.length === 0) {
    // Something still to be done is an item, no record: 饭后吃两片降压药 fits no tracker, and nobody says that it is done.
    const isPlan = request.memory.hasModel === false && !request.question.includes('了');
    if (isPlan) return proposeItems(request, request.question);
    return request.addAssistantText('没有识别到追踪分类，请补充记录对象后再试。');
  }
  // Locked trackers count here as well. Only the service does not know of them.
  const names = trackers.categories.map(({ name }) => name).sort();
  const records = list.flatMap((fields, index) => {
    const record = recordFrom(fields, names, askedAt);
    return record.name === '' ? [] : record.copyWith({ id: String(index) });
  });
  if (records.length === 0) return request.addAssistantText('没有识别到有效的追踪记录。');
  request.addCard({ kind: 'text', text: '记录已整理好，请确认后导入', isStatus: true });
  request.addCard({ kind: 'recordListImport', text: `我整理出了${records.length}条追踪记录`, records });
};

function recordFrom(fields: JsonObject, names: readonly string[], now: DateTime): TrackerRecord {
  const textOf = (name: string) => textForm(fields[name])?.trim() ?? '';
  return new TrackerRecord({
    name: matchKnownRecordName(textOf('name'), names),
    ...{ type: textOf('type'), desc: textOf('desc'), value: textOf('value'), unit: textOf('unit') },
    ...recordTimeOf(readAiTime(fields.record_at) ?? now),
  });
}
