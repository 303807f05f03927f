/**
 * The login page leads back here, with the session in this page's address. By `number` the app knows whether it began
 * this sign-in itself.
 */
{
  const number = sessionStorage.getItem('sign-in');
  const app = new BroadcastChannel('sign-in');
  app.addEventListener('message', ({ data }) => {
    if (data.received !== number) return;
    const text = document.querySelector('p');
    if (text) text.textContent = 'You can close this window now.';
    window.close();
  });
  app.postMessage({ number, url: location.href });
  history.replaceState(null, '', location.pathname);
}
