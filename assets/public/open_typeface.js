// Measures a letter in both weights of the first page, beside the thread that draws it.
const canvas = new OffscreenCanvas(1, 1).getContext('2d');
for (const weight of [400, 700]) {
  canvas.font = `${weight} 14px ${name}`;
  canvas.measureText('日');
}
close();
