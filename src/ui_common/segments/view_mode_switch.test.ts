import { expect, test, vi } from 'vitest';
import { ViewModeSwitchState } from './view_mode_switch.ts';

const anchor = { getBoundingClientRect: () => ({ left: 0, top: 0, right: 0, bottom: 0 }) };

test('the chosen list, pressed again, opens its options, and nothing else happens until they close', async () => {
  let close = () => {};
  const onChange = vi.fn();
  const onListOptions = vi.fn(() => new Promise<void>(resolve => (close = resolve)));
  const state = new ViewModeSwitchState({ mode: 'list', onChange, onListOptions });

  const opened = state.press('list', anchor);
  expect(state.optionsOpen).toBe(true);
  await state.press('list', anchor);
  await state.press('grid', anchor);
  expect(onListOptions).toHaveBeenCalledTimes(1);
  expect(onChange).not.toHaveBeenCalled();

  close();
  await opened;
  await state.press('grid', anchor);
  expect(onChange.mock.calls).toEqual([['grid']]);
});

test('options that fail to open do not block the switch', async () => {
  const onListOptions = () => Promise.reject(new Error('no menu'));
  const state = new ViewModeSwitchState({ mode: 'list', onChange: vi.fn(), onListOptions });
  await expect(state.press('list', anchor)).rejects.toThrow('no menu');
  expect(state.optionsOpen).toBe(false);
});
