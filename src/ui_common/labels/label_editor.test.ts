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
  const work = { name: '工作', color: 0xfff44336 };
  expect([form.nameError, onSave.mock.calls]).toEqual(['已存在', [[work, work]]]);

  await form.save();
  expect([form.nameError, form.error, form.action]).toEqual(['', '保存标签失败，请重试', null]);
});

test('only what the user has changed is to be stored', async () => {
  const onSave = vi.fn().mockResolvedValue(undefined);
  const form = new LabelEditorState({ noun: '标签', label: { name: '工作', color: 1 }, onSave });
  await form.save();
  form.setName('公司');
  await form.save();
  expect(onSave.mock.calls.map(([, changes]) => changes)).toEqual([{}, { name: '公司' }]);
});
