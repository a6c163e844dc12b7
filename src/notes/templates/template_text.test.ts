/*
 * Follows the diary template from its data to the finished fields, and reads the HTML back as
 * plain text.
 */
import { expect, test } from 'vitest';
import { DateTime } from '../../base/time/date_time.ts';
import { noteHtmlToPlainText } from '../../richtext/delta/html_to_text.ts';
import { noteTemplates } from './note_templates.tsx';
import { fieldsOfTemplate } from './template_text.ts';

test('a template begins the note with the day on which it is made, and stands on it', () => {
  const diary = noteTemplates.find(({ key }) => key === 'diary');
  if (!diary) throw new Error('No diary');
  const { content, ...fields } = fieldsOfTemplate(diary, DateTime.wall(2026, 3, 7));
  expect(fields).toMatchObject({ title: '每日日记 3月7日', year: 2026, month: 3, day: 7 });
  const lines = noteHtmlToPlainText(content).split('\n');
  // Five lines reach just to the end of the fields: name, subtitle, empty line, then both fields
  // with the placeholders filled in.
  expect(lines.slice(0, 5)).toEqual([
    '每日日记',
    '平凡的一天，也有值得留下的片刻',
    '',
    '日期：2026-03-07  星期六',
    '今天的心情：',
  ]);
});
