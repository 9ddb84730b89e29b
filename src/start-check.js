/* Helps where the app itself can't, because it has not come. Any browser runs this, however old: no modern syntax here. */
(function () {
  var splash = document.getElementById('splash-screen');
  var text = document.getElementById('splash-screen-text');
  var first = text.textContent;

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
