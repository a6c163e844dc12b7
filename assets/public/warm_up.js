// What the browser reads only once, but takes longer for than a frame. It is read beside the thread that draws the page.
const canvas = new OffscreenCanvas(1, 1).getContext('2d');
for (const weight of [400, 700]) {
  canvas.font = `${weight} 14px ${name}`;
  canvas.measureText('日');
}
// Its dictionary, for titles that hold a date.
Array.from(new Intl.Segmenter('zh', { granularity: 'word' }).segment('明天开会'));
close();
