/** The login page sent the window back. Its address holds the session, and only the app that began may have it. */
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
