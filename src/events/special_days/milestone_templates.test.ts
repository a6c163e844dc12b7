/*
 * Checks that templates are recognised by their contents alone, and that either a flipped start
 * setting or a missing milestone gives the name for custom ones.
 */
import { expect, test } from 'vitest';
import { AnniversaryMilestones } from './anniversary_milestones.ts';
import { customTemplateName, milestoneTemplates, templateNameOf } from './milestone_templates.ts';

test('a template is recognised until something about it changes', () => {
  const settings = milestoneTemplates.map(template => new AnniversaryMilestones(template));
  expect(settings.map(templateNameOf)).toEqual(milestoneTemplates.map(template => template.name));
  for (const milestones of settings) {
    const { includeStart, nodes } = milestones;
    expect(templateNameOf(milestones.copyWith({ includeStart: !includeStart }))).toBe(customTemplateName);
    // Dropping the first node makes the lengths differ, which already rules the template out.
    expect(templateNameOf(milestones.copyWith({ nodes: nodes.slice(1) }))).toBe(customTemplateName);
  }
});
