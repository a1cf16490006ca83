if (typeof Animation !== 'undefined') {
  const { cancel } = Animation.prototype;
  /** In browsers, nobody has to hear that an animation was cancelled. Here it would fail the whole run. */
  Animation.prototype.cancel = function (this: Animation) {
    this.finished.catch(() => {});
    cancel.call(this);
  };
}
