if (typeof Animation !== 'undefined') {
  const { cancel } = Animation.prototype;
  /** In browsers, nobody has to handle the rejection of a cancelled animation. Here, it would fail the whole run. */
  Animation.prototype.cancel = function (this: Animation) {
    this.finished.catch(() => {});
    cancel.call(this);
  };
}
