import { isJsonObject, type JsonObject } from '../../base/text/json_object.ts';
import { isContextDependent } from '../conversation/is_context_dependent.ts';

export type TargetDomain = 'note' | 'record' | 'course' | 'calendar';

const changes = new Set([
  'update',
  'pending_update',
  'delete',
  'batch_delete',
  'set_reminder',
  'manage_course',
  'manage_note',
  'manage_record',
]);

const domains: readonly (readonly [TargetDomain, RegExp])[] = [
  ['note', /便签|笔记|备忘/],
  ['record', /追踪|记录/],
  ['course', /课程|课表|调课|停课/],
  ['calendar', /日程|会议|待办/],
];

/**
 * Tells what a request really changes, whatever its action is called: 把读书笔记删掉 changes a note. Null when it changes
 * nothing, or does not say what. `recentEntities` begins with the newest.
 */
export function changeTargetDomain(
  action: string,
  text: string,
  recentEntities: readonly JsonObject[],
): TargetDomain | null {
  if (!changes.has(action)) {
    const isCreation = /^(?:帮我|请)?(?:记个?便签|记下来|新建|添加|创建)/.test(text);
    if (isCreation || !/修改|改成|改到|删掉|删除|更正/.test(text)) return null;
  }
  if (action === 'manage_note') return 'note';
  if (action === 'manage_record') return 'record';
  const [named] = domains.find(([, words]) => words.test(text)) ?? [];
  return named ?? (isContextDependent(text) ? domainOf(recentEntities[0]) : null);
}

function domainOf(entity: JsonObject | undefined): TargetDomain | null {
  const { entity_type: type, payload } = entity ?? {};
  const shown = type === 'query_result' && isJsonObject(payload) ? payload.target_entity_type : type;
  return shown === 'note' || shown === 'record' || shown === 'course' ? shown : null;
}
