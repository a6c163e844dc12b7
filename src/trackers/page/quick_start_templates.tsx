/*
 * Adapts the tracker templates to the general shape that the quick-start blocks draw, and keeps
 * the original in template so that a choice can be handed to createTracker.
 */
import type { Template } from '../../ui_common/quick_start/templates.tsx';
import {
  checkInTrackerTemplates,
  numericTrackerTemplates,
  type TrackerTemplate,
} from '../editor/tracker_templates.ts';
import { iconForCodePoint } from '../look/tracker_icons.tsx';

interface QuickStartTemplate extends Template {
  readonly template: TrackerTemplate;
}

/** The first templates of both kinds, as an overview draws them. */
export function quickStartTemplates(checkIns: number, numeric: number): readonly QuickStartTemplate[] {
  const templates = [
    ...checkInTrackerTemplates.slice(0, checkIns),
    ...numericTrackerTemplates.slice(0, numeric),
  ];
  // The name doubles as key, so templates within one result need different names.
  return templates.map(template => ({
    key: template.name,
    name: template.name,
    summary: template.description,
    icon: iconForCodePoint(template.iconCodePoint),
    color: template.colorValue,
    template,
  }));
}
