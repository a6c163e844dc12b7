/*
 * Shows the terms with links to both legal texts and passes the user's choice to the parent. The
 * page keeps no state: accepting or declining only calls a callback, and the parent answers
 * through `isBusy`, which lays a spinner over the page. The legal texts open through the page
 * opener, which comes from the services context, so the page has to be rendered inside that
 * context.
 */
import Backdrop from '@mui/material/Backdrop';
import Button from '@mui/material/Button';
import CircularProgress from '@mui/material/CircularProgress';
import Link from '@mui/material/Link';
import Typography from '@mui/material/Typography';
import logo from '../../../assets/images/logo.svg?url';
import { pageOpenerKey } from '../../app_state/page_opener.ts';
import { agreementPageKey, privacyPageKey } from '../../settings/frame/about/legal_pages.ts';
import { useService } from '../../ui_common/state/services_context.tsx';
import styles from './welcome_consent_page.module.css';

interface WelcomeConsentPageProps {
  /** Whether the user has accepted, and the app is being prepared. */
  readonly isBusy: boolean;
  /**
   * Called on a click. Storing the consent and moving on are left to the caller.
   */
  readonly onAccept: () => void;
  /**
   * The button promises to leave the app, but the page only reports the click. Leaving is up to
   * the caller.
   */
  readonly onDecline: () => void;
}

/** Asks the user to accept the terms, once, before anything is stored. */
export function WelcomeConsentPage({ isBusy, onAccept, onDecline }: WelcomeConsentPageProps) {
  const pages = useService(pageOpenerKey);
  // The links are button elements because they have no address and act through `onClick`. The
  // backdrop is see-through, so the terms stay visible behind the spinner.
  return (
    <main className={styles.page}>
      <Typography variant="subtitle1" component="h1" className={styles.bar}>
        许可与隐私协议
      </Typography>
      <div className={styles.text}>
        <header className={styles.welcome}>
          <img src={logo} alt="" />
          <p>
            欢迎使用<strong>Corvel日历</strong>
          </p>
        </header>
        <p>Corvel日历是一款专注高效与智能的时间管理工具。在开始使用前，请先阅读并理解以下内容：</p>
        <p>1. 《隐私政策》中我们如何收集、使用、存储及保护您的个人信息；</p>
        <p>2. 《隐私政策》中与第三方 SDK / 服务提供方可能共享或获取数据的说明；</p>
        <p>3. 《用户协议》中与账号、功能使用、权限限制及用户权利相关的条款；</p>
        <p className={styles.promise}>
          我们遵循“最小必要”原则，在您同意前不会初始化或上传任何与个人身份相关的数据。
        </p>
        <p>
          点击阅读完整的{' '}
          <Link component="button" onClick={() => pages.open(agreementPageKey)}>
            《用户协议》
          </Link>{' '}
          与{' '}
          <Link component="button" onClick={() => pages.open(privacyPageKey)}>
            《隐私政策》
          </Link>
          。若您同意上述全部内容，请点击“同意并继续”；若不同意，可点击“拒绝并退出”。
        </p>
        <footer className={styles.buttons}>
          <Button variant="outlined" onClick={onDecline}>
            拒绝并退出
          </Button>
          <Button variant="contained" onClick={onAccept}>
            同意并继续
          </Button>
        </footer>
      </div>
      <Backdrop open={isBusy} sx={{ backgroundColor: 'rgb(0 0 0 / 0.26)' }}>
        <CircularProgress aria-label="正在准备" />
      </Backdrop>
    </main>
  );
}
