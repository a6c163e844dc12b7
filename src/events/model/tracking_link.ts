import { decodeJsonObject, type JsonObject } from '../../base/text/json_object.ts';
import { isSet, textForm } from '../../base/text/stored_values.ts';

/** The tracker item into which completing a todo records. */
export interface TrackingLink {
  /** Shared by all todos that were split off the linked series. */
  readonly seriesId: string;
  /** Name of the tracker item when the todo was linked. The remote id finds the item even under another name. */
  readonly projectName: string;
  readonly projectRemoteId: string;
  readonly recordType: string;
  readonly isCheckIn: boolean;
  readonly unit: string;
  /**
   * Only for a todo that has left its series: the day ("20270104") of the series as which it is recorded, wherever it
   * has gone.
   */
  readonly day?: string;
}

export function trackingLinkToJson(link: TrackingLink): JsonObject {
  return {
    series_id: link.seriesId,
    project_name: link.projectName,
    project_remote_id: link.projectRemoteId,
    ...(link.recordType !== '' && { record_type: link.recordType }),
    is_check_in: link.isCheckIn,
    unit: link.unit,
    ...(link.day && { day: link.day }),
  };
}

/** Reads a stored link. Null when it lacks the series or the tracker item. */
export function readTrackingLink(value: unknown): TrackingLink | null {
  const json = decodeJsonObject(value);
  if (typeof json?.series_id !== 'string' || typeof json.project_name !== 'string') return null;
  if (json.series_id === '' || json.project_name.trim() === '') return null;
  return {
    seriesId: json.series_id,
    projectName: json.project_name,
    projectRemoteId: textForm(json.project_remote_id) ?? '',
    recordType: typeof json.record_type === 'string' ? json.record_type : '',
    isCheckIn: isSet(json.is_check_in),
    unit: textForm(json.unit) ?? '',
    ...(typeof json.day === 'string' && { day: json.day }),
  };
}
