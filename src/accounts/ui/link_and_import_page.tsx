import AccountCircleOutlined from '@mui/icons-material/AccountCircleOutlined';
import FolderOpenRounded from '@mui/icons-material/FolderOpenRounded';
import LinkRounded from '@mui/icons-material/LinkRounded';
import ManageAccountsOutlined from '@mui/icons-material/ManageAccountsOutlined';
import UploadFileOutlined from '@mui/icons-material/UploadFileOutlined';
import Button from '@mui/material/Button';
import { useContext } from 'react';
import { NewCategoryWidget } from '../../events/calendars/editor/new_category_widget.tsx';
import { CardShell } from '../../ui_common/cards/card_shell.tsx';
import { PageHeader } from '../../ui_common/pages/page_header.tsx';
import { SlidingSegmentedTabs } from '../../ui_common/segments/sliding_segmented_tabs.tsx';
import { TabPages } from '../../ui_common/segments/tab_pages.tsx';
import { ServicesContext } from '../../ui_common/state/services_context.tsx';
import { useViewState } from '../../ui_common/state/use_view_state.tsx';
import styles from './link_and_import_page.module.css';
import { LinkAndImportState } from './link_and_import_page.ts';
import { SelectAccountListWidget } from './select_account_list_widget.tsx';

interface LinkAndImportPageProps {
  /** Shows what has been subscribed to. */
  readonly onShowSubscribed: () => void;
}

/** 关联与导入: the ways to bring calendars in. */
export function LinkAndImportPage({ onShowSubscribed }: LinkAndImportPageProps) {
  const services = useContext(ServicesContext);
  const page = useViewState(LinkAndImportState, { services });
  const { tabs, canLinkAccounts } = page;
  if (!page.canSubscribe) {
    return (
      <div className={styles.page}>
        <PageHeader title="文件导入" />
        <FileImport page={page} />
      </div>
    );
  }
  const pages = [
    ...(canLinkAccounts
      ? [
          {
            label: '关联账号',
            icon: AccountCircleOutlined,
            content: <SelectAccountListWidget onLinked={onShowSubscribed} />,
          },
        ]
      : []),
    {
      ...{ label: '网址订阅', icon: LinkRounded },
      content: (
        <div className={styles.form}>
          <CardShell>
            <NewCategoryWidget
              key={page.subscribedCount}
              subscribes
              onSaved={() => page.onSubscriptionCreated()}
            />
          </CardShell>
        </div>
      ),
    },
    { label: '文件导入', icon: UploadFileOutlined, content: <FileImport page={page} /> },
  ];
  return (
    <div className={styles.page}>
      <PageHeader title={<SlidingSegmentedTabs label="关联与导入" controller={tabs} tabs={pages} />}>
        <Button
          startIcon={<ManageAccountsOutlined />}
          className={styles.subscribed}
          onClick={onShowSubscribed}
        >
          已订阅
        </Button>
      </PageHeader>
      <TabPages controller={tabs} pages={pages} />
    </div>
  );
}

function FileImport({ page }: { readonly page: LinkAndImportState }) {
  const services = useContext(ServicesContext);
  const { isImporting } = page;

  async function pickAndImport(): Promise<void> {
    const { pickAndImportFile } = await import('../../exchange/import/import_file.tsx');
    await pickAndImportFile(services, { from: 'settings' });
  }

  return (
    <div className={styles.import}>
      <UploadFileOutlined className={styles.icon} />
      <p>{'支持导入 .ics (iCalendar) 格式文件\n可一次性批量导入本地或其它平台导出的日程。'}</p>
      <Button
        variant="contained"
        size="large"
        startIcon={<FolderOpenRounded />}
        disabled={isImporting}
        onClick={() => page.importIcsFile(pickAndImport)}
      >
        {isImporting ? '处理中...' : '选择 ICS 文件'}
      </Button>
    </div>
  );
}
