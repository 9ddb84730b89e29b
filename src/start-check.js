/* Helps where the app itself can't, because it has not come. Any browser runs this, however old: no modern syntax here. */
(function () {
  var splash = document.getElementById('splash-screen');
  var text = document.getElementById('splash-screen-text');
  var first = text.textContent;

  function mayStart() {
    try {
      new RegExp('(?<=a)b'); // Safari before 16.4
      return 'noModule' in document.createElement('script') && !!window.structuredClone && !![].findLast;
    } catch (error) {
      return false;
    }
  }
  function tellToUpdate() {
    text.textContent = 'Please update your browser';
    text.removeAttribute('id'); // a start that gets stuck later must not replace it
  }
  if (!mayStart()) return tellToUpdate();
  addEventListener('error', function (event) {
    // scripts with a syntax that this browser does not know
    if (event.error instanceof SyntaxError && text.textContent === first) tellToUpdate();
  });

  setTimeout(function () {
    // the app replaces the text as soon as it runs
    if (text.textContent !== first) return;
    var button = document.createElement('button');
    button.type = 'button';
    button.className = 'button button-main';
    button.textContent = 'Try again';
    button.onclick = function () {
      location.reload();
    };
    splash.appendChild(button);
  }, 15000);
})();
