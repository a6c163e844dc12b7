/*
 * Registers a gallery screen with the special day header on each cover of three kinds, and without
 * a picture.
 */
import type { RegisteredScreen } from '../../ui_common/gallery/registered_screen.ts';
import { specialDayAccentColor } from '../form/special_day_kind.ts';
import { coverPresetsOf, noCoverKey } from './cover_presets.ts';
import { SpecialDayHeader } from './special_day_header.tsx';
import styles from './special_day_header_screen.module.css';

const kinds = ['birthday', 'anniversary', 'countdown'] as const;

/**
 * The index picks the case: 0 has no picture, 1 a long title, 2 the 🎂 in place of a number, 3 a
 * count of 36,500 days. The key includes the type because `noCoverKey` occurs once per kind in the
 * flattened list.
 */
function Headers() {
  return (
    <main className={styles.page}>
      {kinds.flatMap(type =>
        [noCoverKey, ...coverPresetsOf(type).map(({ key }) => key)].map((coverPresetKey, index) => (
          <SpecialDayHeader
            key={coverPresetKey + type}
            cover={{ type, coverPresetKey }}
            color={specialDayAccentColor(type)}
            title={index === 1 ? '住在呼和浩特的大舅家最小的那位表妹的女儿' : '小林'}
            badge={index % 2 === 0 ? '还有' : undefined}
            hero={index === 2 ? '🎂' : index === 3 ? 36_500 : 37}
            subtitle="2027年1月31日 星期日 · 农历腊月廿四"
          />
        )),
      )}
    </main>
  );
}

export const screen: RegisteredScreen = {
  title: '特殊日的封面',
  views: { 全部: () => <Headers /> },
};
