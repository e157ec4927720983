/** Messages, news, help and the pages about the app: English, German. */
export default `
Inbox|Posteingang
Outbox|Postausgang
Sent Items|Gesendet
Saved Items|Aufbewahrt
Drafts|Entwürfe
Deleted Items|Gelöscht
New|Neu
Delete All|Alle löschen
Refresh|Aktualisieren
No Messages|Keine Nachrichten
No messages exist in the current folder|In diesem Ordner sind keine Nachrichten
Are you sure you want to delete all %1 messages?|Alle Nachrichten in „%1“ löschen?
Confirm Delete|Löschen bestätigen
Messages Deleted.|Die Nachrichten sind gelöscht.
There are no items to delete|Es gibt nichts zu löschen
Messages could not be received at this time. Please try again in a few moments.|Die Nachrichten konnten nicht abgerufen werden. Bitte versuchen Sie es gleich noch einmal.
Send Message|Nachricht senden
Read|Lesen
Reply|Antworten
Reply All|Allen antworten
Forward|Weiterleiten
Message|Nachricht
Email|E-Mail
From|Von
To|An
Number|Nummer
Subject|Betreff
Attachments|Anhänge
Select Attachment|Anhang wählen
Insert|Einfügen
Send|Senden
To cannot be Blank|Der Empfänger fehlt
Subject cannot be Blank|Der Betreff fehlt
Message cannot be Blank|Der Text fehlt
Mobile Number cannot be Blank|Die Mobilnummer fehlt
MESSAGE FAILED|NICHT GESENDET
Your message was not sent. Please check your connection details and try again.|Ihre Nachricht wurde nicht gesendet. Bitte prüfen Sie die Verbindung und versuchen Sie es noch einmal.
Email Sent Successfully|Die E-Mail ist gesendet
You are not connected to the internet.|Sie sind nicht mit dem Internet verbunden.
The office did not take the message.|Das Büro hat die Nachricht nicht angenommen.
The office did not take an attachment.|Das Büro hat einen Anhang nicht angenommen.
There is nobody to send this message to.|Für diese Nachricht gibt es keinen Empfänger.
Are you sure you want to delete this item?|Möchten Sie diesen Eintrag löschen?
This message is no longer on this device.|Diese Nachricht ist nicht mehr auf diesem Gerät.
This text is no longer on this device.|Dieser Text ist nicht mehr auf diesem Gerät.
No files to attach|Keine Dateien zum Anhängen
No News Available|Keine Neuigkeiten
News Item|Neuigkeit
Help Item|Hilfe
Overview|Überblick
How to|So geht's
Prev|Vorige
Print|Drucken
The office has written no help of this kind.|Das Büro hat dazu keine Hilfe geschrieben.
Current User:|Angemeldet:
App Version:|Version:
Company:|Firma:
`;
