/*
 * Shows the copied text on offer in a corner card and passes the user's answer back. The text
 * lives in the shared `ClipboardOffers`, not in the component: a new offer renders the card, and
 * an answer sets it to null, which takes the card away.
 */
import ContentPasteRounded from '@mui/icons-material/ContentPasteRounded';
import Button from '@mui/material/Button';
import { useContext } from 'react';
import { shortened } from '../../base/text/shortened.ts';
import { ringingRemindersKey } from '../../reminders/ringing/ringing_reminders.ts';
import { CornerCard } from '../../ui_common/feedback/corner_card.tsx';
import { ServicesContext } from '../../ui_common/state/services_context.tsx';
import { useNotifier } from '../../ui_common/state/use_notifier.tsx';
import styles from './clipboard_offer.module.css';
import { clipboardOffers, copiedTextTitle } from './clipboard_offers.ts';

/** More characters than the notice has room for. */
const longestText = 400;

export function ClipboardOffer() {
  const services = useContext(ServicesContext);
  const offers = clipboardOffers(services);
  const text = useNotifier(offers.offer);
  const { alarms } = services.get(ringingRemindersKey);
  const isRinging = useNotifier(alarms, () => alarms.value.length > 0);
  // Ringing reminders go first. The offer itself is kept, so the card appears once no alarm is
  // left. The hooks above must run before this return.
  if (text === null || isRinging) return null;
  return (
    <CornerCard
      icon={ContentPasteRounded}
      title={copiedTextTitle}
      text={<span className={styles.copied}>{shortened(text, longestText)}</span>}
      actions={
        <>
          <Button onClick={() => offers.answer(false)}>忽略</Button>
          <Button variant="contained" onClick={() => offers.answer(true)}>
            在 AI 中使用
          </Button>
        </>
      }
    />
  );
}
