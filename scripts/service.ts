// npm run service: the server for accounts, sync and sharing.
