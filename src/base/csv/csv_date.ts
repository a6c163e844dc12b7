/** 2026/1/5, which Chinese spreadsheets save as 26年1月5日. Other texts stay as they are. */
export function plainCsvDate(text: string): string {
  return text.replace(
    /^(\d{4}|\d\d)年(\d{1,2})月(\d{1,2})日/,
    (_, year: string, month: string, day: string) => {
      const century = year.length === 4 ? '' : Number(year) < 70 ? '20' : '19';
      return `${century}${year}/${month}/${day}`;
    },
  );
}
