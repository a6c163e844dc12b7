/*
 * Lays out the progress card in several sizes and the ring at chosen shares as two gallery views,
 * with a fixed moment but the settings of the running services.
 */
import { type CSSProperties, useContext } from 'react';
import { DateTime } from '../../base/time/date_time.ts';
import { CardShell } from '../../ui_common/cards/card_shell.tsx';
import type { RegisteredScreen } from '../../ui_common/gallery/registered_screen.ts';
import { ServicesContext } from '../../ui_common/state/services_context.tsx';
import { openLifeSettings } from './open_life_settings.tsx';
import { TimeProgressCard } from './time_progress_card.tsx';
import { TimeProgressRing } from './time_progress_ring.tsx';

/**
 * A fixed moment, so that the shares do not move with the clock.
 */
const now = DateTime.wall(2027, 8, 19, 15, 30);

const page: CSSProperties = { display: 'flex', flexWrap: 'wrap', gap: 16, padding: 16 };

/**
 * Medium comes at two heights, which is why the key below joins size and height.
 */
const sizes = [
  ['small', 164, 164],
  ['medium', 344, 132],
  ['medium', 344, 164],
  ['large', 344, 344],
] as const;

function Cards() {
  const services = useContext(ServicesContext);
  return (
    <main style={page}>
      {sizes.map(([size, width, height]) => (
        <CardShell key={`${size} ${height}`} style={{ width, height, padding: 12 }}>
          <TimeProgressCard size={size} now={now} onOpenLifeSettings={() => openLifeSettings(services)} />
        </CardShell>
      ))}
    </main>
  );
}

export const screen: RegisteredScreen = {
  title: '时间进度',
  views: {
    卡片: () => <Cards />,
    // Null is the share without a birthday and differs from 0: the ring then says 设置 instead of
    // 0%.
    圆环: () => (
      <main style={page}>
        {[null, 0, 0.01, 0.25, 0.62, 0.99, 1].map(progress => (
          <TimeProgressRing key={String(progress)} progress={progress} size={108} thickness={10}>
            {progress === null ? '设置' : `${progress * 100}%`}
          </TimeProgressRing>
        ))}
      </main>
    ),
  },
};
