/*
 * Draws a campaign as a single button, reports that it was seen and opens its link on a click. An
 * observer watches the button until enough of it is in view, then stops for good.
 */
import LocalOfferOutlined from '@mui/icons-material/LocalOfferOutlined';
import NorthEastRounded from '@mui/icons-material/NorthEastRounded';
import ButtonBase from '@mui/material/ButtonBase';
import { useContext, useEffect, useRef } from 'react';
import { ServicesContext } from '../../ui_common/state/services_context.tsx';
import styles from './almanac_banner.module.css';
import colors from './campaign_colors.module.css';
import { openCampaignLink, reportNotice } from './open_campaign_link.ts';
import type { RemoteAdSlot } from './remote_ad_slot.ts';
import { useRemotePicture } from './use_remote_picture.tsx';

/**
 * A banner above the cards of 月历. It is reported once, when half of it has been seen, so each banner needs an element
 * of its own.
 */
export function AlmanacBanner({ banner }: { readonly banner: RemoteAdSlot }) {
  const services = useContext(ServicesContext);
  const card = useRef<HTMLButtonElement>(null);
  const picture = useRemotePicture(banner.imageUrl);
  // A ref rather than state, as nothing is drawn from it. It outlasts a new run of the effect, so
  // fresh data for the same banner do not cause a second report.
  const reported = useRef(false);
  useEffect(() => {
    if (!card.current || reported.current) return;
    const sight = new IntersectionObserver(
      entries => {
        // The observer also calls at the start and when the banner leaves, with a smaller share in
        // view. Of a banner 120 px high, 60 px must show.
        if (!entries.some(({ intersectionRatio }) => intersectionRatio >= 0.5)) return;
        sight.disconnect();
        reported.current = true;
        reportNotice(services, 'ad_impression', banner);
      },
      { threshold: 0.5 },
    );
    sight.observe(card.current);
    return () => sight.disconnect();
  }, [services, banner]);
  // The picture has three cases: null shows the icon, another empty value keeps the space blank,
  // and an address shows the image.
  return (
    <div className={`${colors.campaign} ${styles.place}`} data-style={banner.styleToken}>
      <ButtonBase
        ref={card}
        className={styles.card}
        aria-label={banner.title || '活动推荐'}
        onClick={() => openCampaignLink(services, banner)}
      >
        <span className={styles.texts}>
          {banner.badge && <span className={styles.badge}>{banner.badge}</span>}
          <span className={styles.title}>{banner.title || '限时活动'}</span>
          {banner.text && <span className={styles.text}>{banner.text}</span>}
          <span className={styles.action}>
            {banner.buttonText}
            <NorthEastRounded />
          </span>
        </span>
        {picture === null ? (
          <span className={`${styles.visual} ${styles.icon}`}>
            <LocalOfferOutlined />
          </span>
        ) : (
          <span className={styles.visual}>{picture && <img src={picture} alt="" />}</span>
        )}
      </ButtonBase>
    </div>
  );
}
