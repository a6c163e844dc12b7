/*
 * Draws the tips over the home page, one at a time, from the state that decides when they begin
 * and end. For each tip a spotlight is first laid over the control found by its selector, and a
 * card is then hung from that spotlight, so the card cannot open before the spotlight is in the
 * document. Clicks are handled by the cover around it all: one anywhere moves on, except on the
 * skip button, which ends the tips for good.
 */
import Button from '@mui/material/Button';
import Modal from '@mui/material/Modal';
import Popper from '@mui/material/Popper';
import { type ElementType, type Ref, useContext, useEffect, useId, useRef, useState } from 'react';
import { useUncovered } from '../../ui_common/dialogs/use_uncovered.tsx';
import { ServicesContext } from '../../ui_common/state/services_context.tsx';
import { useViewState } from '../../ui_common/state/use_view_state.tsx';
import type { HomePageState } from '../shell/home_page.ts';
import { coachTips } from './coach_tips.tsx';
import styles from './first_use_tips.module.css';
import { type CoachTip, type FirstUseTipsProps, FirstUseTipsState } from './first_use_tips.ts';

/** Distance between the card and the control, and between the card and the edge of the window, in pixels. */
const gap = 16;

/**
 * A control that is absent gives undefined and a hidden one false, so both drop out. The count
 * covers the rest: with one of five controls hidden it begins at "1/4".
 */
const findTips = () =>
  coachTips.filter(({ selector }) => document.querySelector(selector)?.checkVisibility());

/** Shows one control after the other, with all else darkened, and says what nobody would guess of it. */
export function FirstUseTips({ home }: { readonly home: HomePageState }) {
  const services = useContext(ServicesContext);
  const props: FirstUseTipsProps = { services, home, findTips };
  const guide = useViewState(FirstUseTipsState, props);
  const { tip, tips, stepIndex } = guide;
  // Has to stand above the early return, since React needs the same hooks in the same order on
  // each render.
  useUncovered(tip !== undefined);
  if (!tip) return null;
  // The darkness comes from the spotlight, so the modal's own backdrop is hidden. That leaves the
  // Escape key to call `onClose`, which finishes the tips and does not merely put them off.
  return (
    <Modal open hideBackdrop onClose={() => guide.finishGuide()}>
      {/* biome-ignore lint/a11y/useKeyWithClickEvents lint/a11y/noStaticElementInteractions: keys press the button in it. */}
      <div className={styles.cover} onClick={() => guide.advanceGuide()}>
        <CoachMark
          key={stepIndex}
          tip={tip}
          count={`${stepIndex + 1}/${tips.length}`}
          isLast={guide.isLast}
        />
        <Button
          className={styles.skip}
          onClick={event => {
            // The button lies inside the cover. Without this the click would go on to the cover
            // and also advance the guide that was just finished.
            event.stopPropagation();
            guide.finishGuide();
          }}
        >
          跳过引导
        </Button>
        <div className={styles.steps}>
          {tips.map(({ title }, index) => (
            <span key={title} data-current={index === stepIndex || undefined} />
          ))}
        </div>
      </div>
    </Modal>
  );
}

interface CoachMarkProps {
  readonly tip: CoachTip;
  readonly count: string;
  readonly isLast: boolean;
}

/**
 * The button on the card has no handler of its own. Its click, also one made by key, bubbles up to
 * the cover, which advances. The step serves as key of this component, so each tip starts with a
 * new spotlight and a newly focused button.
 */
function CoachMark({ tip, count, isLast }: CoachMarkProps) {
  const { selector, title, body, placement, padding } = tip;
  const Icon = tip.icon as ElementType;
  // Kept as state and not as refs, because Popper must render again once the elements exist.
  const [spotlight, setSpotlight] = useState<HTMLElement | null>(null);
  const [arrow, setArrow] = useState<HTMLElement | null>(null);
  const titleId = useId();
  const bodyId = useId();

  return (
    <>
      <GuideSpotlight selector={selector} padding={padding} onLit={setSpotlight} />
      <Popper
        open={spotlight !== null}
        anchorEl={spotlight}
        placement={placement}
        disablePortal
        modifiers={[
          { name: 'offset', options: { offset: [0, gap] } },
          { name: 'preventOverflow', options: { padding: gap, altAxis: true } },
          { name: 'arrow', options: { element: arrow, padding: 10 } },
        ]}
        className={styles.place}
      >
        <div
          role="dialog"
          aria-modal
          aria-labelledby={titleId}
          aria-describedby={bodyId}
          className={styles.card}
        >
          <header>
            <Icon />
            <h2 id={titleId}>{title}</h2>
            <span className={styles.count}>{count}</span>
          </header>
          <p id={bodyId}>{body}</p>
          <Button variant="contained" autoFocus>
            {isLast ? '知道了' : '下一步'}
          </Button>
        </div>
        <GuideArrow ref={setArrow} />
      </Popper>
    </>
  );
}

interface GuideSpotlightProps {
  readonly selector: string;
  readonly padding: number;
  /**
   * Is a dependency of the effect, so it should stay the same function between renders, as a state
   * setter does.
   */
  readonly onLit: (spotlight: HTMLElement | null) => void;
}

/** Darkens all but one control, also when that moves with the window. */
function GuideSpotlight({ selector, padding, onLit }: GuideSpotlightProps) {
  const spotlight = useRef<HTMLDivElement>(null);
  useEffect(() => {
    const light = () => {
      const control = document.querySelector(selector)?.getBoundingClientRect();
      // If the control has gone, the spotlight stays where it was last.
      if (!control || !spotlight.current) return;
      const { left, top, width, height } = control;
      // With a padding of 8, a control at left 100 and 40 wide gets a spotlight at left 92 that is
      // 56 wide.
      Object.assign(spotlight.current.style, {
        left: `${left - padding}px`,
        top: `${top - padding}px`,
        width: `${width + 2 * padding}px`,
        height: `${height + 2 * padding}px`,
      });
    };
    // The spotlight is placed before it is reported, so that the card is measured against its real
    // position.
    light();
    onLit(spotlight.current);
    window.addEventListener('resize', light);
    return () => window.removeEventListener('resize', light);
  }, [selector, padding, onLit]);
  return <div ref={spotlight} className={styles.spotlight} />;
}

/** The arrow from the card to the control. */
function GuideArrow({ ref }: { readonly ref: Ref<HTMLSpanElement> }) {
  return <span ref={ref} className={styles.arrow} />;
}
