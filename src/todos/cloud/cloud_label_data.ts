import type { JsonObject } from '../../base/text/json_object.ts';
import { unknownFieldsOf, withUnknownFields } from '../../events/cloud/unknown_fields.ts';
import type { TodoList } from '../store/todo_list.ts';
import type { TodoTag } from '../store/todo_tag.ts';

/** What the cloud keeps of a list or tag: all but what concerns this device alone. */
export function cloudLabelData(label: TodoList | TodoTag): JsonObject {
  const { cloudId, syncStatus, syncRetryCount, lastSyncAttempt, syncError, unknownCloudFields, ...data } =
    label.toMap();
  return withUnknownFields({ ...data, id: label.cloudIdOrId() }, label.unknownCloudFields);
}

export function unknownLabelFields(data: JsonObject, label: TodoList | TodoTag): JsonObject | null {
  return unknownFieldsOf(data, label.toMap());
}
