import { expect, test, vi } from 'vitest';
import { OpenLayers } from '../dialogs/open_layers.ts';
import { LoadingOverlay, type ReportProgress } from './loading_overlay.ts';

test('shows the newest work until each has ended, and passes on what came of it', async () => {
  const layers = new OpenLayers();
  const loading = new LoadingOverlay(layers);
  let finishImport = (_count: number) => {};
  let failReading = (_error: Error) => {};
  let report: ReportProgress = () => {};
  const imported = loading.showWhile('正在导入...', () => {
    return new Promise<number>(resolve => (finishImport = resolve));
  });
  const read = loading.showWhile('正在读取 0%', tell => {
    report = tell;
    return new Promise((_, reject) => (failReading = reject));
  });
  expect(loading.status.value).toEqual({ text: '正在读取 0%', progress: null });
  report('正在读取 100%', 1.2);
  expect(loading.status.value).toEqual({ text: '正在读取 100%', progress: 1 });
  layers.closeDownTo(0);
  expect(layers.depth).toBe(2);

  failReading(new Error('damaged file'));
  await expect(read).rejects.toThrow('damaged file');
  report('正在读取 100%', 1);
  expect(loading.status.value?.text).toBe('正在导入...');
  finishImport(128);
  expect(await imported).toBe(128);
  expect([loading.status.value, layers.depth]).toEqual([null, 0]);
});

test('going back gives up what may never end', () => {
  const layers = new OpenLayers();
  const cancel = vi.fn();
  void new LoadingOverlay(layers).showWhile('正在连接...', () => new Promise(() => {}), cancel);
  layers.closeDownTo(0);
  expect(cancel).toHaveBeenCalledOnce();
});

test('work that fails at once leaves nothing behind', async () => {
  const loading = new LoadingOverlay(new OpenLayers());
  const fail = () => {
    throw new Error('no file');
  };
  await expect(loading.showWhile('正在解析...', fail)).rejects.toThrow('no file');
  expect(loading.status.value).toBeNull();
});
