/*
 * Registers sample views of the birthday import and export: the menu button, a preview with many
 * rows and one with a single row.
 */
import { OpenedSample } from '../../form_parts/opened_sample.tsx';
import type { RegisteredScreen } from '../../ui_common/gallery/registered_screen.ts';
import type { BirthdayCsvRow } from './birthday_csv.ts';
import { BirthdayImportExportMenu } from './birthday_import_export_menu.tsx';
import { showBirthdayImportPreview } from './show_birthday_import_preview.tsx';

/**
 * The third name is far longer than the others and shows what a row does when space is short.
 */
const people = ['外婆', '张三', '住在呼和浩特的大舅家最小的那位表妹的女儿（小名叫糖糖）', '李四'];

/**
 * Index 0 gives a lunar birthday without a year, index 1 a solar one of 1951. Days end at 28, so
 * each date exists in every month.
 */
const rows = Array.from({ length: 2500 }, (_, index): BirthdayCsvRow => {
  const isLunar = index % 3 === 0;
  const name = people[index % people.length] ?? '';
  const year = index % 5 === 0 ? 0 : 1950 + (index % 70);
  return { name, year, month: 1 + (index % 12), day: 1 + (index % 28), isLunar, isLeapMonth: false };
});

export const screen: RegisteredScreen = {
  title: '生日导入导出',
  views: {
    菜单: () => <BirthdayImportExportMenu />,
    全部: () => (
      <OpenedSample
        open={presenter => showBirthdayImportPreview(presenter, { rows, invalidCount: 3, gbkCount: 9 })}
      />
    ),
    一条: () => (
      <OpenedSample
        open={presenter =>
          showBirthdayImportPreview(presenter, { rows: rows.slice(0, 1), invalidCount: 0, gbkCount: 0 })
        }
      />
    ),
  },
};
