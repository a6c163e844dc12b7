const advices = [
  { below: 3, text: '很弱，无需防晒' },
  { below: 6, text: '中等，外出宜防晒' },
  { below: 8, text: '较强，请注意防晒' },
  { below: 11, text: '很强，避免正午外出' },
];

/** What the World Health Organization advises for a UV index. */
export function uvAdvice(index: number | null): string {
  if (index === null) return '';
  return advices.find(({ below }) => Math.round(index) < below)?.text ?? '极强，尽量留在室内';
}
