import { expect, test, vi } from 'vitest';
import { LabelEditorState } from './label_editor.ts';

test('a name that is missing or taken is told, and a failure leaves the form usable', async () => {
  vi.spyOn(console, 'error').mockReturnValue();
  const onSave = vi.fn().mockResolvedValueOnce('已存在').mockRejectedValueOnce(new Error('disk full'));
  const form = new LabelEditorState({ noun: '标签', onSave });
  await form.save();
  expect([form.nameError, onSave.mock.calls.length]).toEqual(['名称不能为空', 0]);

  form.setName(' 工作 ');
  await Promise.all([form.save(), form.save()]);
  expect([form.nameError, onSave.mock.calls]).toEqual(['已存在', [[{ name: '工作', color: 0xfff44336 }]]]);

  await form.save();
  expect([form.nameError, form.error, form.action]).toEqual(['', '保存标签失败，请重试', null]);
});
